import { tellHost } from './host.ts';

let isLeaving = false;

/** The host is about to load another page. */
export function allowLeaving(): void {
  isLeaving = true;
}

/** The window may leave its page only for the same page again. Every other address goes to the host. */
export function watchNavigation(): void {
  navigation.addEventListener('navigate', (event) => {
    const { url, sameDocument } = event.destination;
    // Set for what the page itself lets the user save. Addresses of others open elsewhere, downloads too.
    const isDownload = event.downloadRequest !== null;
    if (sameDocument || isDownload) return;
    if (!isSamePage(url)) {
      event.preventDefault();
      tellHost(['foreign', url]);
      return;
    }
    isLeaving = true;
    setTimeout(() => (isLeaving = false));
  });
  // Lets the host hear of the close button before anything closes, and decide.
  addEventListener('beforeunload', (event) => {
    if (!isLeaving) event.preventDefault();
  });
}

function isSamePage(address: string): boolean {
  const { origin, pathname } = new URL(address);
  return origin === location.origin && pathname === location.pathname;
}
