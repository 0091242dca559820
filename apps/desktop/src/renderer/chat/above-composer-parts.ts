// What can wait above the composer, loaded as one.
export { SessionDrafts } from './drafts/SessionDrafts.tsx';
export { QueuedMessagesPanel } from './waiting/QueuedMessagesPanel.tsx';
