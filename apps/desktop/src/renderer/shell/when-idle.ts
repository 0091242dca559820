/** Settles when the window has nothing else to do: for what nobody waits for when it opens. */
export function whenIdle(): Promise<unknown> {
  return new Promise((resolve) => requestIdleCallback(resolve, { timeout: 3000 }));
}
