import { toast } from '../kit/toasts/toast.ts';

/** Settles with whether the host has agreed. */
export type ChangeSession = (sessionId: string) => Promise<boolean>;

/** Archives and restores, and says so once the host has done it. What it refuses is told by whoever asks it. */
export function createArchiving(onArchive?: ChangeSession, onUnarchive?: ChangeSession) {
  return {
    archive: onArchive && createChange(onArchive, onUnarchive, 'Session archived', 'Moved to archive'),
    restore: onUnarchive && createChange(onUnarchive, onArchive, 'Session restored', 'Moved from archive'),
  };
}

function createChange(change: ChangeSession, undo: ChangeSession | undefined, title: string, text: string) {
  return async (sessionId: string): Promise<void> => {
    if (!(await change(sessionId))) return;
    const action = undo && { label: 'Undo', onClick: () => void undo(sessionId) };
    toast(title, { description: text, action });
  };
}
