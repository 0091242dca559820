import type { Messages, System } from '@zentrove/desktop-shell';
import { IPC_CHANNELS, type RequestConstant, type SendConstant } from '#contract/channels';
import { ipcLog, logFromWindow } from '../logger.ts';
import type { Problems } from '../problems/problems.ts';
import type { SessionManager } from '../sessions/session-manager.ts';
import type { WindowManager } from '../windows/window-manager.ts';
import { accountHandlers } from './accounts.ts';
import type { HandlersOf, ListenersOf } from './handlers-of.ts';
import { createSessionHandlers } from './sessions.ts';
import { settingsHandlers } from './settings.ts';
import { createSystemHandlers } from './system.ts';
import { createWindowHandlers } from './windows.ts';
import { workspaceContentHandlers } from './workspace-content.ts';

/**
 * Serves every request of the windows. Called once, before the first window exists. Each file of the channel table has a
 * file of handlers here, of the same name.
 */
export function registerIpcHandlers(
  messages: Messages,
  system: System,
  sessionManager: SessionManager,
  windowManager: WindowManager,
  problems: Problems,
  onWorkspaceShown: (workspaceId: string | null) => void,
): void {
  const handlers: HandlersOf<typeof IPC_CHANNELS> = {
    ...createSessionHandlers(sessionManager, windowManager),
    ...createWindowHandlers(windowManager, problems, onWorkspaceShown),
    ...createSystemHandlers(system),
    ...accountHandlers,
    ...workspaceContentHandlers,
    ...settingsHandlers,
  };
  for (const [constant, handler] of Object.entries(handlers)) {
    messages.handle(IPC_CHANNELS[constant as RequestConstant].name, handler);
  }
  const listeners: ListenersOf<typeof IPC_CHANNELS> = {
    DEBUG_LOG: (_sender, ...values) => logFromWindow(...values),
    CRASH_REPORT: (_sender, envelope) => ipcLog.error('[renderer] Crash report:', envelope),
  };
  for (const [constant, listener] of Object.entries(listeners)) {
    messages.listen(IPC_CHANNELS[constant as SendConstant].name, listener);
  }
}
