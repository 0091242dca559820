/**
 * Has every `fetch` of this process leave the user's network as his environment and his computer say. How that goes takes a
 * moment to find out, in which no window is to wait, so the first request does it.
 */
export function takeWayOut(): void {
  const { fetch } = globalThis;
  let dispatcher: Promise<object> | undefined;
  globalThis.fetch = async (address, options) => {
    dispatcher ??= import('./dispatcher.ts').then(({ createDispatcher }) => createDispatcher());
    return fetch(address, { ...options, dispatcher: await dispatcher } as RequestInit);
  };
}
