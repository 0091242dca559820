import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { enableDebug } from '@zentrove/core/logging/debug';
import { printable } from '@zentrove/core/logging/printable';
import { DesktopShell } from '@zentrove/desktop-shell';
import { makeConsolePrintable } from '@zentrove/shared/logging/printable-console';
import { getConfigDir } from '@zentrove/shared/paths/config-folder';
import { getWorkspaces } from '@zentrove/shared/settings/workspaces';
import { setBundledAssetsRoot } from '@zentrove/shared/shipped/bundled-assets';
import packageJson from '../../package.json' with { type: 'json' };
import bridgeScript from '../bridge/index.ts?page-script';
import {
  flushAnalytics,
  initAnalytics,
  startActivePing,
  track,
  trackAppClose,
} from './analytics/analytics.ts';
import { readStartOptions } from './command-line.ts';
import { getLogFilePath, keepTrace, mainLog } from './logger.ts';
import { EndQuestion } from './problems/end-question.ts';
import { Problems } from './problems/problems.ts';
import { developmentServer, isDebugMode, isDevelopmentRun } from './run-mode.ts';
import type { Services } from './services.ts';
import { registerThumbnailScheme } from './thumbnails/register-thumbnails.ts';
import { createInitialWindows } from './windows/initial-windows.ts';
import { WindowManager } from './windows/window-manager.ts';

// The host program: it owns every file, child process and network call, and opens the windows.

const appFolder = dirname(dirname(fileURLToPath(import.meta.url)));
setBundledAssetsRoot(appFolder);
makeConsolePrintable();
if (isDebugMode) enableDebug(keepTrace);
const pageHeaders = readPageHeaders();

const shell = new DesktopShell({
  name: 'Zentrove',
  version: packageJson.version,
  isPackaged: !isDevelopmentRun,
  appFolder,
  dataFolder: join(getConfigDir(), 'browser'),
  pageFolder: join(appFolder, 'renderer'),
  pageHeaders: (path) => pageHeaders[path] ?? {},
  bridgeScript,
  icon: join(appFolder, 'resources', 'icon.png'),
  ...(developmentServer && { developmentServer }),
  ...(process.env.ZENTROVE_BROWSER && { browser: process.env.ZENTROVE_BROWSER }),
  ...readStartOptions(process.argv),
});

// Whoever read the output may have ended, as `head` does. The app goes on without a log.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});
// A fault in one session or window is logged; the other ones keep running.
process.on('uncaughtException', (error) => mainLog.error('Uncaught exception:', error));
process.on('unhandledRejection', (reason) => mainLog.error('Unhandled rejection:', reason));
// Node itself would print it, with whatever is in it.
process.removeAllListeners('warning').on('warning', (warning) => mainLog.warn(warning));

if (await shell.requestSingleInstanceLock()) await start();
else process.stdout.write('Zentrove is already running. Its window comes to the front.\n');

async function start(): Promise<void> {
  initAnalytics();
  registerThumbnailScheme(shell.protocols);
  const windowManager = new WindowManager(shell);
  const problems = new Problems();
  let services: Promise<Services> | undefined;
  let ending: Promise<void> | undefined;
  const endQuestion = new EndQuestion(shell.dialogs, problems, async () =>
    (await services)?.sessionManager.saveAll(),
  );
  windowManager.mayEnd = (window) => endQuestion.mayEnd(window);

  shell.on('second-instance', () => void windowManager.focusFirstWindow());
  shell.on('all-windows-closed', () => shell.quit());
  shell.on('browser-gone', (browser) => {
    mainLog.error('Browser ended:', browser);
    endWith('The browser that draws the windows ended unexpectedly. Start Zentrove again.');
  });
  shell.on('before-quit', async (event) => {
    event.preventDefault();
    if (await endQuestion.mayEnd(shell.windows.focused ?? shell.windows.all[0])) await end(0);
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void end(0));

  try {
    const windows = createInitialWindows(windowManager);
    // The browser takes a moment to start, in which the rest of the host is loaded.
    services = import('./services.ts').then(({ startServices }) =>
      startServices(shell, windowManager, problems),
    );
    shell.messages.ready = services;
    await Promise.all([windows, services.then(({ sessionManager }) => sessionManager.initialize())]);
    track('desktop_app_opened', {
      workspace_count: getWorkspaces().length,
      window_count: windowManager.getAllWindows().length,
    });
    startActivePing(() => windowManager.getAllWindows().filter(({ window }) => window.isFocused).length);
    mainLog.info('App initialized successfully');
    if (isDebugMode) mainLog.info('Debug mode enabled - logs at:', getLogFilePath());
  } catch (error) {
    mainLog.error('Failed to initialize app:', error);
    endWith(`Zentrove could not start: ${error instanceof Error ? error.message : String(error)}`);
  }

  /** Stops what is running, once, and ends the process. */
  function end(status: number): Promise<void> {
    ending ??= stop().then(() => shell.exit(status));
    return ending;
  }

  async function stop(): Promise<void> {
    trackAppClose();
    await windowManager.saveState();
    try {
      await (await services)?.end();
    } catch (error) {
      mainLog.error('Failed to stop the sessions:', error);
    }
    await flushAnalytics();
  }

  function endWith(text: string): void {
    process.stderr.write(`${printable(text, { keepsLines: true })}\n`);
    void end(1);
  }
}

/** The headers that the page build asks for, for each page file. */
function readPageHeaders(): Record<string, Record<string, string>> {
  const file = join(appFolder, 'renderer', 'headers.json');
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
}
