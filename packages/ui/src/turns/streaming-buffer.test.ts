import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { evaluateStreamingBuffer, isResponseBuffering } from './streaming-buffer.ts';

beforeEach(() => vi.useFakeTimers({ now: 10_000 }));
afterEach(() => void vi.useRealTimers());

const words = (count: number, end = '') => `${'word '.repeat(count).trim()}${end}`;

test.each([
  { age: 300, text: words(90, '.'), reason: 'min_time' },
  { age: undefined, text: words(90, '.'), reason: 'min_time' },
  { age: 3000, text: words(5), reason: 'timeout' },
  { age: 3000, text: words(4), reason: 'buffering' },
  { age: 1000, text: `${words(14)}\n\`\`\`js`, reason: 'code_block' },
  { age: 1000, text: `# ${words(11)}`, reason: 'header' },
  { age: 1000, text: `${words(18)}\n  2. Two`, reason: 'list' },
  { age: 1000, text: words(8, '? '), reason: 'question' },
  { age: 1000, text: words(39, '.'), reason: 'buffering' },
  { age: 1000, text: words(40, '.'), reason: 'threshold_met' },
  { age: 1000, text: `${words(20)}\n \n${words(20)}`, reason: 'threshold_met' },
  { age: 1000, text: words(59), reason: 'buffering' },
  { age: 1000, text: words(60), reason: 'high_word_count' },
  { age: -3_600_000, text: words(60), reason: 'high_word_count' },
])('after $age ms, $text.length letters: $reason', ({ age, text, reason }) => {
  const streamStartTime = age === undefined ? undefined : Date.now() - age;
  const shouldShow = reason !== 'min_time' && reason !== 'buffering';
  expect(evaluateStreamingBuffer(text, true, streamStartTime)).toMatchObject({ reason, shouldShow });
  expect(isResponseBuffering({ text, isStreaming: true, streamStartTime })).toBe(!shouldShow);
});

test('what is complete is shown, even when it is empty', () => {
  expect(evaluateStreamingBuffer('', false)).toEqual({ shouldShow: true, reason: 'complete', wordCount: 0 });
  expect(isResponseBuffering({ text: '', isStreaming: false })).toBe(false);
  expect(isResponseBuffering()).toBe(false);
});
