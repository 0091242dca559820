import { toast } from '../kit/toasts/toast.ts';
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
  return {
    openUrl: orTell(openUrl),
    openFileExternal: orTell(openFile),
    showInFolder: orTell(showInFolder),
    readFile,
    readFileDataUrl,
    readFileBinary,
  };
}

/** A click that leads nowhere would look like one that was not heard. */
function orTell(open: (target: string) => Promise<void>) {
  return (target: string) =>
    open(target).catch((error: unknown) => {
      toast.error(error instanceof Error ? error.message : String(error));
    });
}
