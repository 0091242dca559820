import { expect, test } from 'vitest';
import type { Message, Session } from '#contract';
import { mergeLoadedMessages } from './loaded-messages.ts';

const message = (
  id: string,
  role: Message['role'],
  content: string,
  fields: Partial<Message> = {},
): Message => ({
  id,
  role,
  content,
  timestamp: 1000,
  ...fields,
});
const session = (messages: Message[], fields: Partial<Session> = {}): Session => ({
  id: 's',
  workspaceId: 'w',
  workspaceName: 'W',
  lastMessageAt: 0,
  isProcessing: true,
  messages,
  queuedMessages: [],
  ...fields,
});

const question = message('host-1', 'user', 'Go');
const call = message('host-2', 'tool', '', { toolUseId: '1', toolStatus: 'completed' });
const arriving = message('window-2', 'assistant', 'The answ', { isStreaming: true, timestamp: 9000 });

test.each([
  {
    name: 'a running turn keeps its past and what has only reached the window',
    live: session([{ ...call, id: 'window-1', toolStatus: 'executing' }, arriving]),
    stored: session([question, call]),
    messages: [question, call, arriving],
  },
  {
    name: 'a message that was just sent stays, even if the same was said before',
    live: session([message('own', 'user', 'Go', { timestamp: 60_000, isPending: true })]),
    stored: session([question]),
    messages: [question, message('own', 'user', 'Go', { timestamp: 60_000, isPending: true })],
  },
  {
    name: 'a session at rest is as the host has stored it',
    live: session([arriving], { isProcessing: false }),
    stored: session([question]),
    messages: [question],
  },
])('$name', ({ live, stored, messages }) => {
  expect(mergeLoadedMessages({ ...live, name: 'New name' }, { ...stored, name: 'Old name' })).toEqual({
    ...live,
    name: 'New name',
    messages,
  });
});
