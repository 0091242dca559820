// `fetch` says no more than this. What has happened stands in the cause.
const TEXTS_OF_FETCH = ['fetch failed', 'terminated'];

/** Says in words why something has failed, whatever was thrown. The text of an error is never without any. */
export function reasonOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { message, cause } = error;
  if (!TEXTS_OF_FETCH.includes(message) || !(cause instanceof Error)) return message || 'Unknown error';
  // With several addresses tried, only the code tells something.
  return cause.message || ('code' in cause ? String(cause.code) : message);
}
