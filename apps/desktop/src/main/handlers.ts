import type { AppWindow, Messages } from '@zentrove/desktop-shell';
import { getWorkspaces } from '@zentrove/shared/config/workspaces';
import { CHANNELS, type RequestConstant, type SignatureOf } from '../shared/channels.ts';
import { ipcLog } from './logger.ts';
import { pushTo } from './push.ts';
import type { SessionManager } from './session-manager.ts';
import type { WindowManager } from './window-manager.ts';

type Handler<Signature> = Signature extends (...values: infer Arguments) => infer Result
  ? (sender: AppWindow, ...values: Arguments) => Result | Promise<Result>
  : never;

/** A handler for each request of the channel table: one too few or with a wrong result does not compile. */
type Handlers = { [Constant in RequestConstant]: Handler<SignatureOf<Constant>> };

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
      return sessionManager.getSessions(windowManager.getWorkspaceForWindow(sender.page.id) ?? undefined);
    },
    GET_SESSION_MESSAGES: (sender, sessionId) => {
      // A window that was reloaded does not know what the agent is waiting for.
      for (const request of sessionManager.getPendingPermissions(sessionId)) {
        pushTo(sender, 'SESSION_EVENT', { type: 'permission_request', sessionId, request });
      }
      return sessionManager.getSession(sessionId);
    },
    CREATE_SESSION: (_sender, workspaceId, options) => sessionManager.createSession(workspaceId, options),
    SEND_MESSAGE: (_sender, sessionId, text, _attachments, _storedAttachments, options) => {
      // The turn is told through session events; the request only says that it has begun.
      void sessionManager.sendMessage(sessionId, text, options);
      return { started: true };
    },
    CANCEL_PROCESSING: (_sender, sessionId, silent) => sessionManager.cancelProcessing(sessionId, silent),
    RESPOND_TO_PERMISSION: (_sender, sessionId, requestId, allowed, alwaysAllow) =>
      sessionManager.respondToPermission(sessionId, requestId, allowed, alwaysAllow),
    SESSION_COMMAND: (_sender, sessionId, { type, workspaceId }) =>
      type === 'setActiveViewing'
        ? sessionManager.setActiveViewingSession(sessionId, workspaceId)
        : sessionManager.clearActiveViewingSession(workspaceId),
  };

  for (const [constant, handler] of Object.entries(handlers)) {
    messages.handle(
      CHANNELS[constant as RequestConstant].name,
      handler as (sender: AppWindow, ...values: unknown[]) => unknown,
    );
  }
  messages.listen(CHANNELS.DEBUG_LOG.name, (_sender, ...values) => ipcLog.info('[renderer]', ...values));
}
