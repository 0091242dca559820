import { lazy, Suspense, useState } from 'react';
import { LinksFromFolder } from '../links/LinksFromFolder.tsx';
import { Conversation, type ConversationProps } from './Conversation.tsx';
import type { OverlayState } from './overlay-state.ts';

const ChatOverlay = lazy(async () => ({ default: (await import('./ChatOverlay.tsx')).ChatOverlay }));

export type ChatDisplayProps = Omit<ConversationProps, 'onOpenOverlay'>;

/** One session, and over the whole window what the user has opened from it: that stays until it is closed. */
export function ChatDisplay(props: ChatDisplayProps) {
  const [overlay, setOverlay] = useState<OverlayState | null>();
  const { workingDirectory, sessionFolderPath } = props.session;
  return (
    <LinksFromFolder folder={workingDirectory || sessionFolderPath}>
      {/* Nothing of one session may stand in another. */}
      <Conversation key={props.session.id} {...props} onOpenOverlay={setOverlay} />
      {overlay !== undefined && (
        <Suspense>
          <ChatOverlay state={overlay} onClose={() => setOverlay(null)} />
        </Suspense>
      )}
    </LinksFromFolder>
  );
}
