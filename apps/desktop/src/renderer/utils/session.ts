import type { Message } from '#contract';

const MAX_LENGTH = 50;

/** The name under which the window shows a session. Records of lists have no messages, only a preview. */
export function getSessionTitle({
  name,
  preview,
  messages,
}: {
  name?: string;
  preview?: string;
  messages?: Pick<Message, 'role' | 'content'>[];
}): string {
  const firstMessage = messages?.find(({ role }) => role === 'user')?.content;
  return name || shorten(firstMessage) || shorten(preview) || 'New chat';
}

function shorten(text = ''): string {
  const title = sanitizePreview(text);
  return title.length > MAX_LENGTH ? `${title.slice(0, MAX_LENGTH)}…` : title;
}

/** Leaves out tags, and the edit requests that the app itself puts in front of what the user has written. */
export function sanitizePreview(text: string): string {
  return text
    .replace(/<edit_request>.*?<\/edit_request>/gs, '')
    .replace(/<[^>]+>/g, '')
    .replace(/\s+/g, ' ')
    .trim();
}
