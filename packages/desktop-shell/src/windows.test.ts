import { afterAll, expect, it, vi } from 'vitest';
import type { AppWindow } from './app-window.ts';
import type { BrowserEnd } from './browser.ts';
import type { CancellableEvent } from './cancellable-event.ts';
import { startHeadlessShell } from './testing/headless-shell.ts';
import type { LoadFailure } from './window-page.ts';

const PAGE = `<!doctype html><title>Page</title><button>press</button>
<script>onkeydown = () => 0; bridge.subscribe('push', (value) => { document.title = value; })</script>`;
const { shell, window, page, end } = await startHeadlessShell(PAGE, {
  bridgeScript: 'Object.defineProperty(window, "bridge", { value: shellTransport });',
});
afterAll(end);
// Otherwise the driver answers for the user whenever the browser asks something.
page.on('dialog', () => {});

/** What the close button does. */
const pressCloseButton = () => page.close({ runBeforeUnload: true });
const loaded = (one: AppWindow) => new Promise<void>((resolve) => one.page.once('load-finished', resolve));

it('lets a listener keep the window, and takes no reload for a close', async () => {
  const keep = vi.fn((event: CancellableEvent) => event.preventDefault());
  window.on('close', keep);
  await pressCloseButton();
  await expect.poll(() => keep).toHaveBeenCalledTimes(1);
  await window.close();
  expect(keep).toHaveBeenCalledTimes(2);

  for (const reload of [
    () => window.page.reload(),
    () => window.page.load('index.html', { workspaceId: '7' }),
    () => page.reload(),
    // It never answers: the page that was asked is gone.
    () => window.page.runSurface('location.reload()').catch(() => {}),
  ]) {
    const done = loaded(window);
    await reload();
    await done;
  }
  expect(window.page.url).toBe(`${shell.origin}/index.html?workspaceId=7`);
  expect(keep).toHaveBeenCalledTimes(2);
  expect(shell.windows.all).toEqual([window]);
  window.off('close', keep);
});

it('tells of a page that cannot be loaded, or that crashed, and goes on', async () => {
  const finished = vi.fn();
  window.page.on('load-finished', finished);
  const failed = () => new Promise<LoadFailure>((resolve) => window.page.once('load-failed', resolve));
  const session = await page.context().newCDPSession(page);
  for (const [breakIt, code] of [
    [() => window.page.load('missing.html'), 'not-found'],
    [() => session.send('Page.crash'), 'crashed'],
  ] as const) {
    const failure = failed();
    breakIt().catch(() => {});
    expect(await failure).toMatchObject({ code });
    expect(window.page.isReady).toBe(false);

    const done = loaded(window);
    await window.page.load('index.html');
    await done;
    expect(window.page.isReady).toBe(true);
  }
  expect(finished).toHaveBeenCalledTimes(2);
});

it('ends with a closed window what was tied to it', async () => {
  const second = await shell.windows.create({ width: 500, height: 400, query: { second: 'yes' } });
  await loaded(second);
  expect(shell.windows.get(second.page.id)).toBe(second);
  const surface = second.page.runSurface('surface.call("wait")', undefined, {
    wait: () => new Promise(() => {}),
  });
  const closed = vi.fn();
  second.on('closed', closed);
  await Promise.all([expect(surface).rejects.toThrow('left the page'), second.destroy()]);
  expect(closed).toHaveBeenCalledOnce();
  expect([second.isDestroyed, second.listenerCount('closed')]).toEqual([true, 0]);
  expect(shell.windows.all).toEqual([window]);
  second.page.push('push', 'nobody hears it');
  await expect(second.focus()).rejects.toThrow();
});

it('lives on without its browser, and starts another', async () => {
  const gone = new Promise<BrowserEnd>((resolve) => shell.once('browser-gone', resolve));
  const driver = await page.context().browser()!.newBrowserCDPSession();
  const { processInfo } = await driver.send('SystemInfo.getProcessInfo');
  process.kill(processInfo.find(({ type }) => type === 'browser')!.id, 'SIGKILL');
  expect(await gone).toMatchObject({
    signal: 'SIGKILL',
    output: expect.stringContaining('DevTools listening'),
  });
  expect([window.isDestroyed, shell.windows.all]).toEqual([true, []]);

  const next = await shell.windows.create({ width: 500, height: 400 });
  await loaded(next);
  const allClosed = new Promise<void>((resolve) => shell.once('all-windows-closed', resolve));
  await next.close();
  await allClosed;
  // The browser ends with its last window, and makes way for the next.
  await loaded(await shell.windows.create({ width: 500, height: 400 }));
});
