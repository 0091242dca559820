import { beforeAll, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { Session } from '#contract';
import { loadEventProcessor } from './late-processor.ts';
import { useEventProcessor } from './useEventProcessor.ts';

beforeAll(loadEventProcessor);

test('keeps the arriving text of each session', async () => {
  const { result } = await renderHook(useEventProcessor);
  const { processAgentEvent, getStreamingState } = result.current;
  const open = (id: string): Session => ({
    ...{ id, workspaceId: 'w', workspaceName: 'W', lastMessageAt: 0, isProcessing: true },
    ...{ messages: [], queuedMessages: [] },
  });
  const delta = { type: 'text_delta', sessionId: 'a', delta: 'Hel', turnId: '1' } as const;
  const { session } = processAgentEvent(delta, open('a'));
  expect(session).toMatchObject({ id: 'a', messages: [{ content: 'Hel' }] });
  processAgentEvent({ type: 'complete', sessionId: 'b' }, open('b'));
  processAgentEvent({ type: 'text_delta', sessionId: 'a', delta: 'lo' }, session);
  expect(getStreamingState('a')).toEqual({ content: 'Hello', turnId: '1' });
  processAgentEvent({ type: 'text_complete', sessionId: 'a', text: 'Hello' }, session);
  expect(getStreamingState('a')).toBeNull();
});
