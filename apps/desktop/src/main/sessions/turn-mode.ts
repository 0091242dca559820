import type { PermissionMode, QueuedMessageItem } from '#contract';
import type { ManagedSession } from './managed-session.ts';

// A workspace may come from a stranger, with a session in "allow-all" and a message that waits in it. Opening it must not
// run what nobody has allowed, and neither must the user's first word in it. So "allow-all" counts only where the user has
// chosen it since the app started, and for what he has sent himself: a mode that the host finds in a file, and a message
// that waits there, run in "ask" at most. The agent is told whose turn it is, and asks for more in that of a stranger.

const sentByUser = new WeakSet<QueuedMessageItem>();

/** Marks a message that the user has just sent and that has to wait. */
export function markSentByUser(message: QueuedMessageItem): QueuedMessageItem {
  sentByUser.add(message);
  return message;
}

export function isSentByUser(message: QueuedMessageItem): boolean {
  return sentByUser.has(message);
}

/** The mode that counts for the tool calls of the running turn. */
export function getTurnMode({ permissionMode, isModeChosen, isUsersTurn }: ManagedSession): PermissionMode {
  return permissionMode === 'allow-all' && !(isModeChosen && isUsersTurn) ? 'ask' : permissionMode;
}
