import { getSessionPath } from '@zentrove/shared/sessions/session-folders';
import type { PermissionMode } from '#contract';
import type { ManagedSession } from './managed-session.ts';
import { type OwnMarks, setOwnMark } from './own-marks.ts';

// A workspace may come from a stranger, with a session in "allow-all". Neither opening it nor the user's first word in it may run
// what nobody has allowed. So "allow-all" counts only where the user has chosen it here, and for what he has sent himself:
// everything else runs in "ask" at most. The agent is told whose turn it is, and asks for more in that of a stranger.

/** The mode that counts for what the user sends himself. It is the one that windows show. */
export function getOwnMode({
  permissionMode,
  isModeChosen,
}: Pick<ManagedSession, 'permissionMode' | 'isModeChosen'>): PermissionMode {
  return permissionMode === 'allow-all' && !isModeChosen ? 'ask' : permissionMode;
}

/** The mode that counts for the tool calls of the running turn. */
export function getTurnMode(session: ManagedSession): PermissionMode {
  const mode = getOwnMode(session);
  return mode === 'allow-all' && !session.turn?.isUsersTurn ? 'ask' : mode;
}

/**
 * Notes, also for the next start of the app, whether the user has chosen that everything is allowed. Whoever writes that
 * into the session's file later has not asked him.
 */
export function markModeAsChosen(session: ManagedSession, mode = session.permissionMode): void {
  session.isModeChosen = mode === 'allow-all';
  setOwnMark(keyOf(session), session.isModeChosen ? mode : undefined);
}

/** A later session may lie in the same folder, by whomever. */
export function forgetMode(session: ManagedSession): void {
  setOwnMark(keyOf(session), undefined);
}

export function isModeMarked(session: Pick<ManagedSession, 'id' | 'workspace'>, marks: OwnMarks): boolean {
  return marks[keyOf(session)] === 'allow-all';
}

function keyOf({ id, workspace }: Pick<ManagedSession, 'id' | 'workspace'>): string {
  return `mode:${getSessionPath(workspace.rootPath, id)}`;
}
