import type { AppWindow, DesktopShell } from '@zentrove/desktop-shell';
import { windowLog } from '../logger.ts';
import { pushTo } from './push.ts';

interface ManagedWindow {
  window: AppWindow;
  workspaceId: string;
}

/** How long a window may take to answer a close request before it is closed without asking. */
const CLOSE_ANSWER_TIMEOUT_MS = 3000;
const SCHEMES_FOR_THE_SYSTEM = ['http:', 'https:', 'mailto:'];

/** Creates the app's windows and knows which workspace each of them shows. */
export class WindowManager {
  readonly #shell: DesktopShell;
  readonly #windows = new Map<number, ManagedWindow>();
  readonly #pendingCloseTimeouts = new Map<number, NodeJS.Timeout>();
  /** Asked before the last window closes, since the app ends with it. */
  mayEnd: (window: AppWindow) => Promise<boolean> = () => Promise.resolve(true);

  constructor(shell: DesktopShell) {
    this.#shell = shell;
  }

  async createWindow({ workspaceId }: { workspaceId: string }): Promise<AppWindow> {
    const window = await this.#shell.windows.create({
      width: 1400,
      height: 900,
      minWidth: 800,
      minHeight: 600,
      title: this.#shell.name,
      query: { workspaceId },
      onForeignUrl: (url) => this.#openWithSystem(url),
    });
    const pageId = window.page.id;
    this.#windows.set(pageId, { window, workspaceId });
    window.on('close', (event) => {
      if (!window.page.isReady) return;
      event.preventDefault();
      this.#askToClose(window);
    });
    window.on('closed', () => {
      this.#cancelCloseTimeout(pageId);
      this.#windows.delete(pageId);
      windowLog.info('Window closed for workspace', workspaceId);
    });
    window.page.on('load-failed', (failure) => windowLog.warn('Failed to load renderer:', failure));
    return window;
  }

  getAllWindows(): ManagedWindow[] {
    return [...this.#windows.values()].filter(({ window }) => !window.isDestroyed);
  }

  getAllWindowsForWorkspace(workspaceId: string): AppWindow[] {
    return this.getAllWindows()
      .filter((managed) => managed.workspaceId === workspaceId)
      .map(({ window }) => window);
  }

  getWorkspaceForWindow(pageId: number): string | null {
    return this.#windows.get(pageId)?.workspaceId ?? null;
  }

  /** Closes a window that has agreed to it. */
  async closeWindow(window: AppWindow): Promise<void> {
    this.#cancelCloseTimeout(window.page.id);
    const isLast = this.getAllWindows().length === 1;
    if (!isLast || (await this.mayEnd(window))) this.forceCloseWindow(window.page.id);
  }

  /** Lets a window show a workspace from now on, as if it had just been opened. */
  async showWorkspace(pageId: number, workspaceId: string): Promise<void> {
    const managed = this.#windows.get(pageId);
    if (!managed) return;
    managed.workspaceId = workspaceId;
    await managed.window.page.reload();
  }

  /** Closes a window without asking it. */
  forceCloseWindow(pageId: number): void {
    this.#cancelCloseTimeout(pageId);
    const managed = this.#windows.get(pageId);
    managed?.window.destroy().catch((error: unknown) => windowLog.error('Failed to close window:', error));
  }

  /** Brings the first window forward, for a person who started the app a second time. */
  async focusFirstWindow(): Promise<void> {
    const [first] = this.getAllWindows();
    if (!first) return;
    if ((await first.window.state()) === 'minimized') await first.window.restore();
    await first.window.focus();
  }

  #askToClose(window: AppWindow): void {
    const pageId = window.page.id;
    pushTo(window, 'WINDOW_CLOSE_REQUESTED', undefined);
    this.#cancelCloseTimeout(pageId);
    const timeout = setTimeout(() => this.forceCloseWindow(pageId), CLOSE_ANSWER_TIMEOUT_MS);
    this.#pendingCloseTimeouts.set(pageId, timeout);
  }

  #cancelCloseTimeout(pageId: number): void {
    clearTimeout(this.#pendingCloseTimeouts.get(pageId));
    this.#pendingCloseTimeouts.delete(pageId);
  }

  #openWithSystem(url: string): void {
    if (!URL.canParse(url) || !SCHEMES_FOR_THE_SYSTEM.includes(new URL(url).protocol)) return;
    this.#shell.system.openUrl(url).catch((error: unknown) => windowLog.warn('Failed to open link:', error));
  }
}
