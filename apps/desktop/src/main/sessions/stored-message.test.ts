import type { StoredMessage } from '@zentrove/core/sessions/stored-session';
import { expect, test } from 'vitest';
import type { Message } from '#contract';
import { messageToStored, storedToMessage } from './stored-message.ts';

test('a message comes back from its stored form without what only windows know', () => {
  const lasting: Message = {
    id: 'msg-1-a',
    role: 'tool',
    content: 'done',
    timestamp: 1,
    toolName: 'Bash',
    toolUseId: 'toolu_1',
    isError: false,
    authLabels: { credential: 'Token' },
  };
  const stored = messageToStored({ ...lasting, isStreaming: true, isPending: true, infoLevel: 'success' });
  expect(storedToMessage(stored)).toEqual(lasting);
  // The search finds a line by its first two keys.
  expect(JSON.stringify(stored)).toMatch(/^\{"id":"msg-1-a","type":"tool","content":"done","timestamp":1,/);
});

test('what only a newer version knows of a message stays, also when the message changes', () => {
  const stored = {
    id: '1',
    type: 'tool' as const,
    content: '',
    timestamp: 1,
    mood: 'sunny',
    isPending: true,
  };
  const changed = messageToStored({ ...storedToMessage(stored), isError: true });
  expect(changed).toEqual({ id: '1', type: 'tool', content: '', timestamp: 1, isError: true, mood: 'sunny' });
});

test('what no window could draw stays in the file', () => {
  const odd = {
    toolIntent: {},
    attachments: [null],
    badges: [{ type: 'file' }],
    errorDetails: 'text',
    isError: 1,
  };
  const stored = { id: '1', type: 'tool' as const, content: '', timestamp: 1, toolResult: 'done', ...odd };
  const message = storedToMessage(stored as unknown as StoredMessage);
  expect(message).toEqual({ id: '1', role: 'tool', content: '', timestamp: 1, toolResult: 'done' });
  expect(messageToStored(message)).toEqual(stored);
});
