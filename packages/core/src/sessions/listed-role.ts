import type { MessageRole } from '../messages/message.ts';

const LISTED_ROLES = ['user', 'assistant', 'plan', 'tool', 'error'] as const;

export type ListedRole = (typeof LISTED_ROLES)[number];

/** Gives a role that the session list tells apart. Any other line, such as an info, leaves there what came before it. */
export function toListedRole(role: MessageRole): ListedRole | undefined {
  return LISTED_ROLES.find((listed) => listed === role);
}
