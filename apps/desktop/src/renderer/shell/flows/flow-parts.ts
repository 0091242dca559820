// What the flows show. No window needs it for its first view.
export { DeletionDialog } from '../../kit/dialogs/DeletionDialog.tsx';
export { EditPopovers } from './EditPopovers.tsx';
