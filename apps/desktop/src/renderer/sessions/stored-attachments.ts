import type { StoredAttachment } from '@zentrove/core/attachments/attachment';
import { reasonOf } from '@zentrove/core/text/reason-of';
import { isStored, type AttachedFile } from './attached-files.ts';

export interface FailedFile {
  file: AttachedFile;
  reason: string;
}

/** Has the host keep those files of a message that it does not have yet. One that fails stops none of the others. */
export async function storeAttachments(
  sessionId: string,
  files: readonly AttachedFile[],
): Promise<{ stored: StoredAttachment[]; failed: FailedFile[] }> {
  const stored: StoredAttachment[] = [];
  const failed: FailedFile[] = [];
  const outcomes = await Promise.allSettled(
    files.map((file) => (isStored(file) ? file : window.windowBridge.storeAttachment(sessionId, file))),
  );
  for (const [index, file] of files.entries()) {
    const outcome = outcomes[index];
    if (outcome?.status === 'fulfilled') {
      stored.push(outcome.value);
      continue;
    }
    console.error(`Failed to store attachment ${file.name}:`, outcome?.reason);
    failed.push({ file, reason: reasonOf(outcome?.reason) });
  }
  return { stored, failed };
}
