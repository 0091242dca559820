import { reasonOf } from '@zentrove/core/text/reason-of';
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

/** Shows a place, or does the thing that a route names, in a window of its own, which has nothing beside that. */
export function openInNewWindow(route: string, asker: string): Promise<void> {
  return openUrl(`zentrove://${route}${route.includes('?') ? '&' : '?'}window=focused`, asker);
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

/** For what covers the whole window. Where the system draws the buttons, they stay. */
export function showWindowButtons(areVisible: boolean): void {
  window.windowBridge
    .setTrafficLightsVisible(areVisible)
    .catch((error: unknown) => console.warn('Failed to change the window buttons:', error));
}

/** A click that leads nowhere would look like one that was not heard. */
function orTell(open: (target: string) => Promise<void>) {
  return (target: string) =>
    open(target).catch((error: unknown) => {
      toast.error(reasonOf(error));
    });
}
