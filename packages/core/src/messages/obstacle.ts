import { reasonOf } from '../text/reason-of.ts';
import type { TypedError } from './typed-error.ts';

/** Thrown where no message can be worked on until the user has done what the text says. What waits in line stays there. */
export class Obstacle extends Error {
  readonly description: TypedError;

  constructor(title: string, message: string) {
    super(message);
    this.description = { code: 'unknown_error', title, message, actions: [], canRetry: false };
  }
}

/** Says why a turn has ended before the agent could begin, as an event of the agent. */
export function describeFailedStart(error: unknown) {
  return error instanceof Obstacle
    ? { type: 'typed_error' as const, error: error.description }
    : { type: 'error' as const, message: reasonOf(error) };
}
