// What the header of a chat opens. It is large, and loaded when the user comes near.
export { RenameSessionDialog } from '../../session-list/RenameSessionDialog.tsx';
export { deleteSession } from '../../session-list/session-menu-calls.ts';
export { SessionMenu } from '../../session-list/SessionMenu.tsx';
