/** The most that a file may hold to go along with a message. */
export const LARGEST_ATTACHMENT = 20 * 1024 * 1024;

/** Says why a file of this size cannot be attached, or nothing when it can. */
export function explainSize(size: number): string | undefined {
  if (size === 0) return 'It is empty.';
  return size > LARGEST_ATTACHMENT ? 'It is larger than 20 MB.' : undefined;
}
