interface LinkFollower {
  navigate: (route: string) => Promise<void>;
  /** Asks the user whether the window may do what the route says. */
  ask: (route: string) => void;
}

/**
 * Takes the links that lead to this window. The host keeps them until somebody listens, so this begins when the window can
 * follow one. Gives the function that ends it.
 */
export function takeLinks({ navigate, ask }: LinkFollower): () => void {
  return window.windowBridge.onDeepLinkNavigate(async (link) => {
    // Few windows are ever led somewhere by a link.
    const { readLink, followLink } = await import('./deep-links.ts');
    const route = readLink(link);
    if (route === undefined) return;
    if (link.needsConsent) ask(route);
    else await followLink(route, navigate);
  });
}
