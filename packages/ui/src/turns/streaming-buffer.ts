import type { ResponseContent } from './turn.ts';

/** When an answer that is arriving is shown: once its first words read as a whole thought. */
export const STREAMING_BUFFER_CONFIG = {
  /** With a natural break. */
  MIN_WORDS_STANDARD: 40,
  MIN_WORDS_CODE: 15,
  MIN_WORDS_LIST: 20,
  MIN_WORDS_QUESTION: 8,
  MIN_WORDS_HEADER: 12,
  MIN_BUFFER_MS: 500,
  /** From then on, a few words are enough. */
  MAX_BUFFER_MS: 2500,
  TIMEOUT_MIN_WORDS: 5,
  /** So many words are shown whatever their form. */
  HIGH_WORD_COUNT: 60,
  /** The least time between two updates of a text that is shown. */
  CONTENT_THROTTLE_MS: 300,
} as const;

/** More letters than the words take that are shown in any case. */
const START_LENGTH = 2000;

export interface StreamingBufferDecision {
  shouldShow: boolean;
  reason:
    | 'complete'
    | 'min_time'
    | 'timeout'
    | 'code_block'
    | 'header'
    | 'list'
    | 'question'
    | 'threshold_met'
    | 'high_word_count'
    | 'buffering';
  wordCount: number;
}

export function evaluateStreamingBuffer(
  text: string,
  isStreaming: boolean,
  streamStartTime?: number,
): StreamingBufferDecision {
  const wordCount = text.match(/\S+/g)?.length ?? 0;
  const reason = isStreaming ? judge(text, wordCount, streamStartTime) : 'complete';
  return { shouldShow: reason !== 'min_time' && reason !== 'buffering', reason, wordCount };
}

/** Tells whether a response is arriving and not shown yet. */
export function isResponseBuffering(response?: ResponseContent): boolean {
  if (!response?.isStreaming) return false;
  const { text, streamStartTime } = response;
  // This is asked with every word that arrives. Most often the start of a long text says enough.
  const start = evaluateStreamingBuffer(text.slice(0, START_LENGTH), true, streamStartTime);
  if (start.reason === 'min_time') return true;
  if (start.wordCount > STREAMING_BUFFER_CONFIG.HIGH_WORD_COUNT) return false;
  return !evaluateStreamingBuffer(text, true, streamStartTime).shouldShow;
}

const HEADING = /^#{1,4}\s/m;
// Blanks only, no line breaks: each line would search all empty lines after it.
const LIST_ITEM = /^[^\S\n]*(?:[-*•]|\d+\.)\s/m;

function judge(text: string, wordCount: number, startTime?: number): StreamingBufferDecision['reason'] {
  const config = STREAMING_BUFFER_CONFIG;
  const elapsed = startTime === undefined ? 0 : Date.now() - startTime;
  // A start that is still to come is of another clock, and says nothing.
  if (elapsed >= 0 && elapsed < config.MIN_BUFFER_MS) return 'min_time';
  if (elapsed > config.MAX_BUFFER_MS && wordCount >= config.TIMEOUT_MIN_WORDS) return 'timeout';
  if (wordCount >= config.MIN_WORDS_CODE && text.includes('```')) return 'code_block';
  if (wordCount >= config.MIN_WORDS_HEADER && HEADING.test(text)) return 'header';
  if (wordCount >= config.MIN_WORDS_LIST && LIST_ITEM.test(text)) return 'list';
  if (wordCount >= config.MIN_WORDS_QUESTION && text.trimEnd().endsWith('?')) return 'question';
  if (wordCount >= config.MIN_WORDS_STANDARD && hasNaturalBreak(text)) return 'threshold_met';
  return wordCount >= config.HIGH_WORD_COUNT ? 'high_word_count' : 'buffering';
}

/** Headings and code have shown the text before. */
function hasNaturalBreak(text: string): boolean {
  return /[.!?:]$/.test(text.trimEnd()) || /\n[^\S\n]*\n/.test(text) || /\n[^\S\n]+#{1,4}\s/.test(text);
}
