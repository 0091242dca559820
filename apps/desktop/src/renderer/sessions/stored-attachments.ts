import type { FileAttachment, StoredAttachment } from '@zentrove/core/attachments/attachment';
import { reasonOf } from '@zentrove/core/text/reason-of';

export interface SentAttachments {
  stored: StoredAttachment[];
  /** What the agent gets of them. */
  processed: FileAttachment[];
  /** Those that could not be stored, each with the reason. */
  failed: string[];
}

/** Has the host keep the files of a message in its session's folder. One that fails stops none of the others. */
export async function storeAttachments(
  sessionId: string,
  attachments: readonly FileAttachment[],
): Promise<SentAttachments> {
  const outcomes = await Promise.allSettled(
    attachments.map((attachment) => window.windowBridge.storeAttachment(sessionId, attachment)),
  );
  const sent: SentAttachments = { stored: [], processed: [], failed: [] };
  for (const [index, attachment] of attachments.entries()) {
    const outcome = outcomes[index];
    if (outcome?.status !== 'fulfilled') {
      console.error(`Failed to store attachment ${attachment.name}:`, outcome?.reason);
      sent.failed.push(`${attachment.name} (${reasonOf(outcome?.reason)})`);
      continue;
    }
    const { storedPath, markdownPath, resizedBase64 } = outcome.value;
    sent.stored.push(outcome.value);
    sent.processed.push({
      ...attachment,
      storedPath,
      markdownPath,
      base64: resizedBase64 ?? attachment.base64,
    });
  }
  return sent;
}
