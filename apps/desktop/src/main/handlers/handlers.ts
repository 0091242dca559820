import type { AppWindow, Messages } from '@zentrove/desktop-shell';
import { getWorkspaces } from '@zentrove/shared/settings/workspaces';
import { IPC_CHANNELS, type RequestConstant, type SignatureOf } from '#contract/channels';
import { ipcLog } from '../logger.ts';
import { runSessionCommand } from '../sessions/commands/session-commands.ts';
import type { SessionManager } from '../sessions/session-manager.ts';
import { pushTo } from '../windows/push.ts';
import type { WindowManager } from '../windows/window-manager.ts';
import type { UnservedChannel } from './unserved-channels.ts';

type Handler<Signature> = Signature extends (...values: infer Arguments) => infer Result
  ? (sender: AppWindow, ...values: Arguments) => Result | Promise<Result>
  : never;

/** A handler for each request of the channel table: one too few or with a wrong result does not compile. */
type Handlers = {
  [Constant in Exclude<RequestConstant, UnservedChannel>]: Handler<SignatureOf<Constant>>;
};

/** Serves every request of the windows. Called once, before the first window exists. */
export function registerIpcHandlers(
  messages: Messages,
  sessionManager: SessionManager,
  windowManager: WindowManager,
): void {
  const handlers: Handlers = {
    GET_WORKSPACES: () => getWorkspaces(),
    GET_WINDOW_WORKSPACE: (sender) => windowManager.getWorkspaceForWindow(sender.page.id),
    WINDOW_CONFIRM_CLOSE: (sender) => windowManager.forceCloseWindow(sender.page.id),

    GET_SESSIONS: async (sender) => {
      await sessionManager
        .waitForInit()
        .catch((error: unknown) =>
          ipcLog.error('GET_SESSIONS continuing after initialization failure:', error),
        );
      const workspaceId = windowManager.getWorkspaceForWindow(sender.page.id) ?? undefined;
      for (const event of sessionManager.getOpenRequests(workspaceId)) pushTo(sender, 'SESSION_EVENT', event);
      return sessionManager.getSessions(workspaceId);
    },
    GET_SESSION_MESSAGES: (_sender, sessionId) => sessionManager.getSession(sessionId),
    CREATE_SESSION: (_sender, workspaceId, options) => sessionManager.createSession(workspaceId, options),
    SEND_MESSAGE: (sender, sessionId, text, _attachments, _storedAttachments, options) => {
      const send = async () => sessionManager.sendMessage(sessionId, text, options);
      // The answer only says that the host has the message. A turn tells of its failures itself; here none has begun.
      send().catch((error: unknown) => {
        ipcLog.error('Error in sendMessage:', error);
        const reason = error instanceof Error ? error.message : 'Unknown error';
        pushTo(sender, 'SESSION_EVENT', { type: 'error', sessionId, error: reason });
        pushTo(sender, 'SESSION_EVENT', { type: 'complete', sessionId });
      });
      return { started: true };
    },
    CANCEL_PROCESSING: (_sender, sessionId, silent) => sessionManager.cancelProcessing(sessionId, silent),
    RESPOND_TO_PERMISSION: (_sender, sessionId, requestId, allowed, alwaysAllow) =>
      sessionManager.respondToPermission(sessionId, requestId, allowed, alwaysAllow),
    SESSION_COMMAND: (_sender, sessionId, command) => runSessionCommand(sessionManager, sessionId, command),
  };

  for (const [constant, handler] of Object.entries(handlers)) {
    messages.handle(IPC_CHANNELS[constant as RequestConstant].name, handler);
  }
  messages.listen(IPC_CHANNELS.DEBUG_LOG.name, (_sender, ...values) => ipcLog.info('[renderer]', ...values));
  messages.listen(IPC_CHANNELS.CRASH_REPORT.name, (_sender, envelope) =>
    ipcLog.error('[renderer] Crash report:', envelope),
  );
}
