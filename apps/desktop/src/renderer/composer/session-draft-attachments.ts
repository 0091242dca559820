import type { FileAttachment } from '#contract';

/** What the user has attached in each session and not sent yet. A session without any has no entry. */
export type DraftAttachments = Map<string, readonly FileAttachment[]>;

/** One list for all sessions without attachments, so that none of them seems to change. */
export const EMPTY_DRAFT_ATTACHMENTS: readonly FileAttachment[] = Object.freeze([]);

export function getSessionDraftAttachments(
  drafts: DraftAttachments,
  sessionId: string,
): readonly FileAttachment[] {
  return drafts.get(sessionId) ?? EMPTY_DRAFT_ATTACHMENTS;
}

export function setSessionDraftAttachments(
  drafts: DraftAttachments,
  sessionId: string,
  attachments: readonly FileAttachment[],
): void {
  if (attachments.length > 0) drafts.set(sessionId, [...attachments]);
  else drafts.delete(sessionId);
}

export function deleteSessionDraftAttachments(drafts: DraftAttachments, sessionId: string): void {
  drafts.delete(sessionId);
}

export function clearSessionDraftAttachments(drafts: DraftAttachments): void {
  drafts.clear();
}
