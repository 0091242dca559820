import type { FileAttachment, StoredAttachment } from '#contract';

/** A file of a waiting message, as a composer takes it and as the window keeps it for one that is not there. */
export interface RestoredFile {
  file: File;
  attachment: FileAttachment;
}

/** Reads the copies that the session keeps of a message's files. One that cannot be read is left out. */
export async function restoreQueuedAttachmentFiles(
  storedAttachments: readonly StoredAttachment[] = [],
): Promise<RestoredFile[]> {
  const restored: RestoredFile[] = [];
  for (const { name, mimeType, storedPath } of storedAttachments) {
    try {
      const attachment = await window.windowBridge.readFileAttachment(storedPath);
      // The copy has a name of its own.
      restored.push({
        file: attachmentToFile({ ...attachment, name, mimeType }),
        attachment: { ...attachment, name, mimeType },
      });
    } catch (error) {
      console.error('[QueuedMessagesPanel] Failed to restore queued attachment:', error);
    }
  }
  return restored;
}

/** Of a long text, `text` holds only the beginning. */
function attachmentToFile({ name, mimeType, base64, text = '' }: FileAttachment): File {
  const content = base64 === undefined ? text : Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0));
  return new File([content], name, { type: mimeType });
}
