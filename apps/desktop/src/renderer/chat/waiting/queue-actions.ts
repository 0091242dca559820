import { parseDraftTransportEnvelope } from '@zentrove/core/requests/draft-envelope';
import type { QueuedMessageItem } from '#contract';
import { tellWindow } from '../../environment/window-events.ts';
import { toast } from '../../kit/toasts/toast.ts';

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

/** Takes a waiting message back. The host brings it into the composer. */
export async function editQueuedMessage(
  sessionId: string,
  { id: queueItemId, content }: QueuedMessageItem,
): Promise<void> {
  try {
    const hasWaited = await window.windowBridge.sessionCommand(sessionId, { type: 'queueEdit', queueItemId });
    if (hasWaited !== true) {
      toast.info('This message does not wait any more', {
        description: 'It was sent or taken back already.',
      });
      return;
    }
    // An approved draft is a card again.
    if (!parseDraftTransportEnvelope(content)) tellWindow('zentrove:focus-input', { sessionId });
  } catch (error) {
    console.error('[QueuedMessagesPanel] Failed to edit queued message:', error);
    toast.error('Failed to edit queued message');
  }
}
