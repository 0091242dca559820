// What the header of a chat opens. It is large, and loaded when the user comes near.
export { SessionMenu } from '../../session-list/SessionMenu.tsx';
export { RenameChatDialog } from './RenameChatDialog.tsx';
