import { reasonOf } from '@zentrove/core/text/reason-of';
import { keepFault } from '../logger.ts';

/** Says why something has failed, in words for the user. Where that tells little, a file has the rest. */
export function explainFailure(error: unknown): string {
  if (isFault(error)) {
    const file = keepFault(error);
    return `This was not done, because of a fault in Zentrove. Start it again. If the fault stays, report it and send the file ${file} along.`;
  }
  return reasonOf(error);
}

/**
 * Whether the code itself has failed, as it does with values that it does not expect. What such an error says means
 * something to its authors alone.
 */
export function isFault(error: unknown): error is Error {
  if (!(error instanceof TypeError || error instanceof RangeError || error instanceof ReferenceError))
    return false;
  // These are about an address that the user may have typed: `fetch` names a cause, and `URL` has a code.
  return error.cause === undefined && !('code' in error && error.code === 'ERR_INVALID_URL');
}
