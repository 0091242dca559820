import type { TypedError } from '@zentrove/core/messages/typed-error';
import { mayBeClaude } from '@zentrove/core/models/models';

/** As JSON or with tags, depending on the model. */
const CALLS = /(?:"name":\s*"|<function=)([\w-]+)(?:",\s*"(?:arguments|parameters|input)":|>)/g;
/** A model waits for the result of its call. An answer that goes on with words only explains what a call looks like. */
const END_OF_CALL = /[}\]>`]$/;

/** Small models sometimes write a call as text, which runs nothing. Claude never does, but may be asked to write an example. */
export function hasWrittenCall(text: string, model: string, tools: readonly string[]): boolean {
  if (mayBeClaude(model) || !END_OF_CALL.test(text.trimEnd())) return false;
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
