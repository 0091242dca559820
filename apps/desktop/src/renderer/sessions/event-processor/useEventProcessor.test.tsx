import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { TypedError } from '#contract';
import { captureException } from '../../environment/crash-reporting.ts';
import { useEventProcessor } from './useEventProcessor.ts';

vi.mock('../../environment/crash-reporting.ts', () => ({ captureException: vi.fn() }));

test('keeps the arriving text of each session, also of one that the window hears of first', async () => {
  const { result } = await renderHook(useEventProcessor);
  const { processAgentEvent, getStreamingState } = result.current;
  const { session } = processAgentEvent(
    { type: 'text_delta', sessionId: 'a', delta: 'Hel', turnId: '1' },
    null,
    'w',
  );
  expect(session).toMatchObject({
    id: 'a',
    workspaceId: 'w',
    isProcessing: true,
    messages: [{ content: 'Hel' }],
  });
  processAgentEvent({ type: 'complete', sessionId: 'b' }, null, 'w');
  processAgentEvent({ type: 'text_delta', sessionId: 'a', delta: 'lo' }, session, 'w');
  expect(getStreamingState('a')).toEqual({ content: 'Hello', turnId: '1' });
  processAgentEvent({ type: 'text_complete', sessionId: 'a', text: 'Hello' }, session, 'w');
  expect(getStreamingState('a')).toBeNull();
});

test('reports that an agent has failed, without the details', async () => {
  const { result } = await renderHook(useEventProcessor);
  const error: TypedError = {
    ...{ code: 'service_error', message: 'Try again.', canRetry: true, actions: [] },
    ...{ details: ['/home/me/secret'], originalError: 'my words' },
  };
  result.current.processAgentEvent({ type: 'typed_error', sessionId: 'a', error }, null, 'w');
  expect(vi.mocked(captureException).mock.calls).toEqual([
    [
      new Error('Agent Error: Try again.'),
      {
        tags: { errorSource: 'agent', errorCode: 'service_error' },
        extra: { sessionId: 'a', canRetry: true },
      },
    ],
  ]);
});
