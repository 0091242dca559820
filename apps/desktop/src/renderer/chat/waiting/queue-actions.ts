import { parseDraftTransportEnvelope } from '@zentrove/core/requests/draft-envelope';
import type { FileAttachment, QueuedMessageItem } from '#contract';
import { tellWindow } from '../../environment/window-events.ts';
import { toast } from '../../kit/toasts/toast.ts';
import { restoreQueuedAttachmentFiles } from './restore-files.ts';

/** Has a waiting message be the next one. The agent stops for it. */
export async function sendQueuedMessageNow(sessionId: string, queueItemId: string): Promise<void> {
  try {
    await window.windowBridge.sessionCommand(sessionId, { type: 'queueSendNow', queueItemId });
  } catch (error) {
    console.error('[QueuedMessagesPanel] Failed to prioritize queued message:', error);
    toast.error('Failed to send queued message now');
  }
}

export async function deleteQueuedMessage(sessionId: string, queueItemId: string): Promise<void> {
  try {
    await window.windowBridge.sessionCommand(sessionId, { type: 'queueDelete', queueItemId });
  } catch (error) {
    console.error('[QueuedMessagesPanel] Failed to delete queued message:', error);
    toast.error('Failed to delete queued message');
  }
}

/**
 * Takes a waiting message back into the composer. The host brings the text, and only the window knows of files: those are read before
 * the message leaves the line.
 * @param keepFiles gets them when no composer of the session is there
 */
export async function editQueuedMessage(
  sessionId: string,
  { id: queueItemId, content, storedAttachments = [] }: QueuedMessageItem,
  keepFiles: (files: readonly FileAttachment[]) => void,
): Promise<void> {
  try {
    const restored = await restoreQueuedAttachmentFiles(storedAttachments);
    const hasWaited = await window.windowBridge.sessionCommand(sessionId, { type: 'queueEdit', queueItemId });
    if (hasWaited !== true) {
      toast.info('This message does not wait any more', {
        description: 'It was sent or taken back already.',
      });
      return;
    }
    if (restored.length > 0) {
      const files = restored.map(({ file }) => file);
      const isTaken = tellWindow('zentrove:paste-files', { files, sessionId, keepNames: true });
      if (!isTaken) keepFiles(restored.map(({ attachment }) => attachment));
    }
    // An approved draft is a card again.
    if (!parseDraftTransportEnvelope(content)) tellWindow('zentrove:focus-input', { sessionId });
    if (restored.length < storedAttachments.length) toast.error('Some attachments could not be restored');
  } catch (error) {
    console.error('[QueuedMessagesPanel] Failed to edit queued message:', error);
    toast.error('Failed to edit queued message');
  }
}
