import { useStore } from 'jotai';
import { toast } from '../kit/toasts/toast.ts';
import { sessionMetaMapAtom } from '../sessions/sessions.ts';
import { windowWorkspaceIdAtom } from '../workspace/workspace.ts';

/** Settles with whether the host has agreed. */
export type ChangeSession = (sessionId: string) => Promise<boolean>;

interface ArchivingCallbacks {
  onArchive?: ChangeSession;
  onUnarchive?: ChangeSession;
  onMarkUnread: (sessionId: string) => void;
}

/**
 * Archives and restores, says so once the host has done it, and offers to take it back. What the host refuses is told by
 * whoever asks it.
 */
export function useArchiving({ onArchive, onUnarchive, onMarkUnread }: ArchivingCallbacks) {
  const store = useStore();

  function createChange(change: ChangeSession, undo: ChangeSession | undefined, title: string, text: string) {
    return async (sessionId: string): Promise<void> => {
      const workspaceId = store.get(windowWorkspaceIdAtom);
      // The host takes an archived session as read.
      const wasUnread = store.get(sessionMetaMapAtom).get(sessionId)?.hasUnread === true;
      if (!(await change(sessionId))) return;
      const takeBack = async (undoChange: ChangeSession) => {
        // A copy of the workspace has a session with the same id.
        if (store.get(windowWorkspaceIdAtom) !== workspaceId) {
          toast.info('This session is in another workspace', { description: 'Go back there to change it.' });
        } else if ((await undoChange(sessionId)) && wasUnread) {
          onMarkUnread(sessionId);
        }
      };
      const action = undo && { label: 'Undo', onClick: () => void takeBack(undo) };
      toast(title, { description: text, action });
    };
  }

  return {
    archive: onArchive && createChange(onArchive, onUnarchive, 'Session archived', 'Moved to archive'),
    restore: onUnarchive && createChange(onUnarchive, onArchive, 'Session restored', 'Moved from archive'),
  };
}
