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
