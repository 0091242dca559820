import { readFile } from 'node:fs/promises';
import type { AppWindow } from './app-window.ts';
import notification from './page/notification.ts?page-script';
import type { Windows } from './windows.ts';

export interface NotificationOptions {
  title: string;
  body: string;
  onClick?: () => void;
}

/** Notifications of the system, which the browser shows for a window of the app. */
export class Notifications {
  #windows: Windows;
  #icon: string | undefined;

  /** @param icon the path of a PNG picture */
  constructor(windows: Windows, icon?: string) {
    this.#windows = windows;
    this.#icon = icon;
  }

  /** False while no window is open. */
  get isSupported(): boolean {
    return this.#window !== undefined;
  }

  get #window(): AppWindow | undefined {
    return this.#windows.all.find(({ page }) => page.isReady);
  }

  /** Resolves when the system has taken the notification; rejects when there will be none. */
  async show({ title, body, onClick }: NotificationOptions): Promise<void> {
    const icon = this.#icon && (await readPicture(this.#icon));
    const window = this.#window;
    if (!window) throw new Error('A notification needs an open window.');
    await new Promise<void>((resolve, reject) => {
      // The script stays for as long as the notification can be clicked.
      const ended = window.page.runSurface(
        notification,
        { title, body, icon },
        { shown: resolve, clicked: () => onClick?.() },
      );
      const refusal = 'The system shows no notifications of this app. Allow them in its settings.';
      ended.then((outcome) => (outcome === 'refused' ? reject(new Error(refusal)) : resolve()), reject);
    });
  }
}

async function readPicture(path: string): Promise<string | undefined> {
  const picture = await readFile(path).catch(() => undefined);
  return picture && `data:image/png;base64,${picture.toString('base64')}`;
}
