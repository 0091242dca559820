import type { PermissionMode, QueuedMessageItem } from '#contract';
import type { ManagedSession } from './managed-session.ts';

// A workspace may come from a stranger, with a session in "allow-all" and a message that waits in it. Opening it must not
// run what nobody has allowed. So the host judges by who has sent a message: what it finds waiting in a file runs in "ask"
// at most, and "allow-all" counts for what the user has sent since the app started. The agent is told whose turn it is, and
// asks for more in that of a stranger.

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
export function getTurnMode({ permissionMode, isUsersTurn }: ManagedSession): PermissionMode {
  return permissionMode === 'allow-all' && !isUsersTurn ? 'ask' : permissionMode;
}
