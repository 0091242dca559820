// What the user answers an agent with, loaded as one.

export { AskUserQuestion } from './AskUserQuestion.tsx';
export { DraftMessage } from './DraftMessage.tsx';
export { PermissionRequest } from './PermissionRequest.tsx';
