import {
  ActivityOverlay,
  DocumentFormattedMarkdownOverlay,
  extractOverlayData,
  GenericOverlay,
  MultiDiffPreviewOverlay,
  usePlatform,
  type DiffViewerSettings,
} from '@zentrove/ui';
import { useState } from 'react';
import type { OverlayState } from './overlay-state.ts';

/** What the user has opened from the transcript. */
export function ChatOverlay({ state, onClose }: { state: OverlayState | null; onClose: () => void }) {
  const { onOpenUrl, onOpenFile } = usePlatform();
  const [diffViewerSettings, setDiffViewerSettings] = useState<Partial<DiffViewerSettings>>({});
  const links = { onOpenUrl, onOpenFile };

  switch (state?.type) {
    case undefined:
      return null;
    case 'activity':
      return <ActivityOverlay data={extractOverlayData(state.activity)} onClose={onClose} {...links} />;
    case 'multi-diff':
      return (
        <MultiDiffPreviewOverlay
          isOpen
          onClose={onClose}
          changes={state.changes}
          consolidated={state.consolidated}
          focusedChangeId={state.focusedChangeId}
          diffViewerSettings={diffViewerSettings}
          onDiffViewerSettingsChange={setDiffViewerSettings}
        />
      );
    case 'markdown':
      return state.forceCodeView ? (
        <GenericOverlay
          isOpen
          onClose={onClose}
          content={state.content}
          title={state.title}
          language="markdown"
        />
      ) : (
        <DocumentFormattedMarkdownOverlay isOpen onClose={onClose} content={state.content} {...links} />
      );
  }
}
