/** What a window asks of one session, told apart by `type`. */
export type SessionCommand =
  | { type: 'setActiveViewing'; workspaceId: string }
  | { type: 'clearActiveViewing'; workspaceId: string };
