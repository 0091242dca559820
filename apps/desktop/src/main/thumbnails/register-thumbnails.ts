import type { Protocols } from '@zentrove/desktop-shell';

/** Lets pages show `thumbnail:` addresses. Windows that are open already do not learn of it. */
export function registerThumbnailScheme(protocols: Protocols): void {
  protocols.handle('thumbnail', async (url) => {
    // What draws them is not part of the start.
    const { serveThumbnail } = await import('./thumbnail-protocol.ts');
    return serveThumbnail(url);
  });
}
