import type { StoredAttachment } from '../attachments/attachment.ts';

/** What the user has written in a session and not sent. */
export interface SessionDraft {
  text: string;
  /** They lie in the session's folder already. */
  files: readonly StoredAttachment[];
}

export const EMPTY_DRAFT: SessionDraft = { text: '', files: [] };
