import { reasonOf } from '@zentrove/core/text/reason-of';
import { useState } from 'react';
import { RenameDialog } from '../kit/dialogs/rename-dialog.tsx';
import { toast } from '../kit/toasts/toast.ts';
import { getSessionTitle } from '../sessions/session-title.ts';
import type { ListedSession } from './listed-sessions.ts';
import { SessionRowMenu, type MenuPlace } from './SessionRowMenu.tsx';
import type { useArchiving } from './useArchiving.ts';

/** What the list has its owner do with a session. */
export interface RowCallbacks {
  /** Settles with false when the user wants to keep the session after all. */
  onDelete: (sessionId: string) => Promise<boolean>;
  onMarkUnread: (sessionId: string) => void;
  onRename: (sessionId: string, name: string) => void;
  onOpenInNewWindow?: (session: ListedSession) => void;
  onOpenSidebarForSession?: (session: ListedSession) => void;
}

interface RowActionsProps extends RowCallbacks, ReturnType<typeof useArchiving> {
  /** The session whose menu is open. */
  session: ListedSession | undefined;
  place: MenuPlace | undefined;
  onMenuClose: () => void;
  onFocusReturn: (event: Event) => void;
}

/** The menu of the rows, and what it opens. */
export function RowActions({ session, place, onMenuClose, onFocusReturn, ...callbacks }: RowActionsProps) {
  const { archive, restore, onDelete, onMarkUnread, onRename } = callbacks;
  const { onOpenInNewWindow, onOpenSidebarForSession } = callbacks;
  const [renamed, setRenamed] = useState<{ id: string; name: string }>();
  return (
    <>
      {session && place && (
        <SessionRowMenu
          place={place}
          onClose={onMenuClose}
          onFocusReturn={onFocusReturn}
          sessionId={session.id}
          isArchived={session.isArchived}
          hasMessages={session.lastFinalMessageId !== undefined}
          hasUnreadMessages={session.hasUnread === true}
          onArchive={() => void archive?.(session.id)}
          onUnarchive={() => void restore?.(session.id)}
          onMarkUnread={() => onMarkUnread(session.id)}
          // The dialog takes the focus that the menu gives back as it closes.
          onRename={() =>
            requestAnimationFrame(() => setRenamed({ id: session.id, name: getSessionTitle(session) }))
          }
          onOpenInNewWindow={() => onOpenInNewWindow?.(session)}
          onOpenSidebar={onOpenSidebarForSession && (() => onOpenSidebarForSession(session))}
          onDelete={() => void deleteSession(session.id, onDelete)}
        />
      )}
      {renamed && (
        <RenameDialog
          open
          onOpenChange={(isOpen) => isOpen || setRenamed(undefined)}
          title="Rename Session"
          placeholder="Enter session name..."
          value={renamed.name}
          onValueChange={(name) => setRenamed({ ...renamed, name })}
          onSubmit={() => {
            const name = renamed.name.trim();
            if (name) onRename(renamed.id, name);
            setRenamed(undefined);
          }}
        />
      )}
    </>
  );
}

async function deleteSession(sessionId: string, onDelete: RowCallbacks['onDelete']): Promise<void> {
  try {
    if (await onDelete(sessionId)) toast('Session deleted');
  } catch (error) {
    toast.error('The session could not be deleted', { description: reasonOf(error) });
  }
}
