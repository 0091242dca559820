import { z } from 'zod';

// What is known of chats, people and messages is a list of such records. A later one adds to what an earlier one said.

const text = z.string();
const milliseconds = z.number();

const ChatRecordSchema = z.object({
  type: z.literal('chat'),
  id: text,
  name: text.optional(),
  isArchived: z.boolean().optional(),
  unread: z.number().optional(),
  /** Counts on from what was known. */
  moreUnread: z.number().optional(),
  lastMessageAt: milliseconds.optional(),
});

const MessageRecordSchema = z.object({
  type: z.literal('message'),
  id: text,
  chatId: text,
  isFromMe: z.boolean(),
  senderId: text.optional(),
  senderName: text.optional(),
  sentAt: milliseconds,
  text,
  /** What the message carries beside its text, such as "image" or "document report.pdf". */
  attachment: text.optional(),
});

export const HistoryRecordSchema = z.discriminatedUnion('type', [
  ChatRecordSchema,
  MessageRecordSchema,
  z.object({ type: z.literal('contact'), id: text, name: text }),
  /** WhatsApp knows many people by a number of its own and by their phone number. */
  z.object({ type: z.literal('alias'), id: text, phoneId: text }),
  z.object({ type: z.literal('chat-deleted'), id: text }),
  z.object({ type: z.literal('message-edited'), id: text, text }),
  z.object({ type: z.literal('message-deleted'), id: text }),
]);

export type HistoryRecord = z.infer<typeof HistoryRecordSchema>;
export type ChatRecord = z.infer<typeof ChatRecordSchema>;
export type MessageRecord = z.infer<typeof MessageRecordSchema>;
