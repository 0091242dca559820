import type { Message } from './message.ts';

/** What tools say when their output was fine but too long, and went into a file instead. They call that an error. */
const SAVED_OUTPUT = ['Output has been saved to', 'Full output saved to'];

/** What an entry of the transcript holds of a call's result, on the host as in windows. */
export function describeToolResult(
  toolResult: string,
  isError?: boolean,
  isBlocked?: boolean,
): Partial<Message> {
  const isSavedOutput = isError && SAVED_OUTPUT.some((marker) => toolResult.includes(marker));
  return {
    toolResult,
    toolStatus: 'completed',
    isError: isSavedOutput ? false : isError,
    errorCode: isSavedOutput ? 'response_too_large' : isBlocked ? 'blocked_in_explore' : undefined,
  };
}
