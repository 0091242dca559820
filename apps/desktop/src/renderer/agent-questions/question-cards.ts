// What the user answers an agent with, loaded as one.

export { AskUserQuestion } from './AskUserQuestion.tsx';
export { CredentialRequest } from './CredentialRequest.tsx';
export { PermissionRequest } from './PermissionRequest.tsx';
