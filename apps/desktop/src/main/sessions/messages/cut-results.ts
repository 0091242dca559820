import type { Message } from '#contract';

/** So much of a result tells a window all that it draws while the step is closed. */
const SHOWN_LENGTH = 500;
/** What sub-agents took stands at the end of their reports. */
const READ_TO_THE_END = ['Task', 'TaskOutput'];

/**
 * Shortens the results of tools. They make up most of a long conversation, and a window shows one only when somebody opens its
 * step.
 */
export function cutResults(messages: readonly Message[]): Message[] {
  return messages.map((message) => {
    const { toolName = '', toolResult = '', isError } = message;
    if (toolResult.length <= SHOWN_LENGTH || isError || READ_TO_THE_END.includes(toolName)) return message;
    // The host has the result as the content too.
    return { ...message, content: '', toolResult: toolResult.slice(0, SHOWN_LENGTH), isResultCut: true };
  });
}
