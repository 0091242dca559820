// What the composer offers to choose. It needs menus and tooltips, so that windows load this file after their first view.

export { AttachmentBadge } from './AttachmentBadge.tsx';
export { ConnectedAppsPicker } from './ConnectedAppsPicker.tsx';
export { ContextUsageBadge } from './ContextUsageBadge.tsx';
export { ModelMenu } from './ModelMenu.tsx';
export { PermissionModeControl } from './PermissionModeControl.tsx';
export { WorkingDirectoryBadge } from './WorkingDirectoryBadge.tsx';
