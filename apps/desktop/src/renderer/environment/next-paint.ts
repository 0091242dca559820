/** Settles when the browser has drawn what was just changed. Whatever is loaded before that holds the picture back. */
export function nextPaint(): Promise<void> {
  // A frame begins with its callbacks, and is drawn after them.
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}
