import type { TypedError } from '@zentrove/core/messages/typed-error';

/** As JSON or with tags, depending on the model. */
const CALLS = /(?:"name":\s*"|<function=)([\w-]+)(?:",\s*"(?:arguments|parameters|input)":|>)/g;

/** Small models sometimes write a call as text, which runs nothing. */
export function hasWrittenCall(text: string, tools: readonly string[]): boolean {
  return [...text.matchAll(CALLS)].some(([, name = '']) => tools.includes(name));
}

export const WRITTEN_CALL: TypedError = {
  code: 'no_answer',
  title: 'Incomplete Answer',
  message:
    'The model has written a tool call as text, so the call did not run. Ask the model to continue. If this happens again, choose another model.',
  actions: [],
  canRetry: false,
};
