import { isInUse } from '../agent-questions/useQuestionFocus.ts';

interface LinkFollower {
  navigate: (route: string) => Promise<void>;
  /** Asks the user whether the window may go where a link leads, or do what it says. */
  ask: (target: string) => void;
}

/**
 * Takes the links that lead to this window. The host keeps them until somebody listens, so this begins when the window can
 * follow one. Gives the function that ends it.
 */
export function takeLinks({ navigate, ask }: LinkFollower): () => void {
  // Whoever clicks a link in another program has left the window for that, and has written nothing since.
  let hasWritten = false;
  const watch = new AbortController();
  window.addEventListener('input', () => (hasWritten = true), { signal: watch.signal });
  window.addEventListener('blur', () => (hasWritten = false), { signal: watch.signal });

  let reading: Promise<typeof import('./deep-links.ts')> | undefined;
  const stop = window.windowBridge.onDeepLinkNavigate(async (link) => {
    const isWriting = hasWritten && isInUse(document.activeElement);
    // Few windows are ever led somewhere by a link. All wait for one promise, so the first link stays the first.
    const { readLink, followLink } = await (reading ??= import('./deep-links.ts'));
    const target = readLink(link);
    if (target === undefined) return;
    if (link.consent === 'always' || (link.consent === 'while-writing' && isWriting)) ask(target);
    else await followLink(target, navigate);
  });
  return () => {
    stop();
    watch.abort();
  };
}
