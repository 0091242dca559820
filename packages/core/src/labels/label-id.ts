export const VALUE_SEPARATOR = '::';

/** The label that an entry of a session names, without the value that may follow. */
export function extractLabelId(entry: string): string {
  return entry.split(VALUE_SEPARATOR, 1).join();
}
