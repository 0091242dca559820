/** What the browser calls a picture that belongs to no file. */
const DRAWN_PICTURE = 'image.png';
const ADDRESS = /^(?:https?|file|data|blob):\S*$/i;

/**
 * Tells whether somebody has copied text, although a picture comes with it: programs for tables and letters draw one of what is
 * copied. Whoever copies a picture itself gets no text with it, or only its address.
 */
export function isCopiedText(clipboard: DataTransfer): boolean {
  const text = clipboard.getData('text/plain').trim();
  return (
    Array.from(clipboard.files).every(({ name }) => name === DRAWN_PICTURE) &&
    clipboard.types.includes('text/html') &&
    text !== '' &&
    !ADDRESS.test(text)
  );
}
