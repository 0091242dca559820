import type { Messages } from '@zentrove/desktop-shell';
import { IPC_CHANNELS, type RequestConstant } from '#contract/channels';
import { ipcLog } from '../logger.ts';
import type { SessionManager } from '../sessions/session-manager.ts';
import type { WindowManager } from '../windows/window-manager.ts';
import { accountHandlers } from './accounts.ts';
import { createSessionHandlers } from './sessions.ts';
import { settingsHandlers } from './settings.ts';
import { systemHandlers } from './system.ts';
import { createWindowHandlers } from './windows.ts';
import { workspaceContentHandlers } from './workspace-content.ts';

/**
 * Serves every request of the windows. Called once, before the first window exists. Each file of the channel table has a
 * file of handlers here, of the same name.
 */
export function registerIpcHandlers(
  messages: Messages,
  sessionManager: SessionManager,
  windowManager: WindowManager,
): void {
  const parts: object[] = [
    createSessionHandlers(sessionManager, windowManager),
    createWindowHandlers(windowManager),
    systemHandlers,
    accountHandlers,
    workspaceContentHandlers,
    settingsHandlers,
  ];
  for (const [constant, handler] of parts.flatMap((handlers) => Object.entries(handlers))) {
    messages.handle(IPC_CHANNELS[constant as RequestConstant].name, handler);
  }
  messages.listen(IPC_CHANNELS.DEBUG_LOG.name, (_sender, ...values) => ipcLog.info('[renderer]', ...values));
  messages.listen(IPC_CHANNELS.CRASH_REPORT.name, (_sender, envelope) =>
    ipcLog.error('[renderer] Crash report:', envelope),
  );
}
