import { useId, useState } from 'react';
import type { Session } from '#contract';
import { useActiveWorkspace, useSession } from '../shell-context/AppShellContext.tsx';

/** Gives the session of the popover, and until the first request an empty one in its place. */
export function useShownSession(sessionId: string | undefined): Session {
  const workspace = useActiveWorkspace();
  // What is half written belongs to the session, and must not come up in another popover.
  const pendingId = `pending-${useId()}`;
  const [lastMessageAt] = useState(() => Date.now());
  const session = useSession(sessionId ?? pendingId);
  return (
    session ?? {
      id: pendingId,
      workspaceId: workspace?.id ?? '',
      workspaceName: workspace?.name ?? '',
      messages: [],
      queuedMessages: [],
      isProcessing: false,
      lastMessageAt,
    }
  );
}
