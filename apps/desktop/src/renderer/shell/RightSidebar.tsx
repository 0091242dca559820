import type { ReactNode } from 'react';
import type { RightSidebarPanel } from '#contract/navigation-state';
import { SessionMetadataPanel } from '../side-panel/SessionMetadataPanel.tsx';

interface RightSidebarProps {
  panel: RightSidebarPanel;
  /** Which session it is about. */
  sessionId?: string;
  /** Stands in the header of the panel. */
  closeButton?: ReactNode;
}

/** Draws the panel that was asked for. */
export function RightSidebar({ panel, sessionId, closeButton }: RightSidebarProps) {
  switch (panel.type) {
    case 'sessionMetadata':
      return <SessionMetadataPanel sessionId={sessionId} closeButton={closeButton} />;
    case 'files':
      return <ComingPanel name="Files" />;
    case 'history':
      return <ComingPanel name="History" />;
    default:
      return null;
  }
}

function ComingPanel({ name }: { name: string }) {
  return (
    <p className="flex h-full items-center justify-center p-4 text-muted-foreground">
      {name} panel - Coming soon
    </p>
  );
}
