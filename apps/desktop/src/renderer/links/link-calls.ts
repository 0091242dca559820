import type { LinkInterceptorOptions } from './useLinkInterceptor.ts';

/** Opens a web page in the system's browser, and a link of the app itself where it leads. */
export async function openUrl(url: string, asker: string): Promise<void> {
  try {
    await window.windowBridge.openUrl(url);
  } catch (error) {
    console.error(`[${asker}] openUrl failed:`, error);
  }
}

/** What the host does with files and links that the user opens. */
export function getLinkBridge(): LinkInterceptorOptions {
  const { openUrl, openFile, showInFolder, readFile, readFileDataUrl, readFileBinary } = window.windowBridge;
  return { openUrl, openFileExternal: openFile, showInFolder, readFile, readFileDataUrl, readFileBinary };
}
