import { reasonOf } from '@zentrove/core/text/reason-of';

/** Says why something has failed, in words for the user. */
export function explainFailure(error: unknown): string {
  if (isFault(error)) {
    return 'This was not done, because of a fault in Zentrove. Start it again, and report the fault if it stays.';
  }
  return reasonOf(error);
}

/**
 * Whether the code itself has failed, as it does with values that it does not expect. What such an error says means
 * something to its authors alone.
 */
export function isFault(error: unknown): boolean {
  if (!(error instanceof TypeError || error instanceof RangeError || error instanceof ReferenceError))
    return false;
  // These are about an address that the user may have typed: `fetch` names a cause, and `URL` has a code.
  return error.cause === undefined && !('code' in error && error.code === 'ERR_INVALID_URL');
}
