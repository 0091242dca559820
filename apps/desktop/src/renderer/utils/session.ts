/** The name under which the window shows a session. */
export function getSessionTitle({ name }: { name?: string }): string {
  return name || 'New chat';
}
