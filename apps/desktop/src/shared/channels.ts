import type { Workspace } from '@zentrove/core';
import type { CreateSessionOptions, SendMessageOptions, Session } from './session.ts';
import type { SessionCommand } from './session-command.ts';
import type { SessionEvent } from './session-event.ts';

/**
 * The one table of everything that passes between the host and its windows. A row names the channel and
 * the member of `windowBridge` that uses it, and its type gives the arguments and the result. Handlers,
 * the bridge and the pushes take their types from here, so a new row shows every place that lacks it.
 */
export const CHANNELS = {
  GET_WORKSPACES: request<() => Workspace[]>()('workspaces:get', 'getWorkspaces'),
  GET_WINDOW_WORKSPACE: request<() => string | null>()('window:getWorkspace', 'getWindowWorkspace'),
  WINDOW_CONFIRM_CLOSE: request<() => void>()('window:confirmClose', 'confirmCloseWindow'),

  GET_SESSIONS: request<() => Session[]>()('sessions:get', 'getSessions'),
  GET_SESSION_MESSAGES: request<(sessionId: string) => Session | null>()(
    'sessions:getMessages',
    'getSessionMessages',
  ),
  CREATE_SESSION: request<(workspaceId: string, options?: CreateSessionOptions) => Session>()(
    'sessions:create',
    'createSession',
  ),
  SEND_MESSAGE: request<
    (
      sessionId: string,
      text: string,
      attachments?: undefined,
      storedAttachments?: undefined,
      options?: SendMessageOptions,
    ) => { started: true }
  >()('sessions:sendMessage', 'sendMessage'),
  CANCEL_PROCESSING: request<(sessionId: string, silent?: boolean) => void>()(
    'sessions:cancel',
    'cancelProcessing',
  ),
  RESPOND_TO_PERMISSION: request<
    (sessionId: string, requestId: string, allowed: boolean, alwaysAllow: boolean) => boolean
  >()('sessions:respondToPermission', 'respondToPermission'),

  SESSION_COMMAND: request<(sessionId: string, command: SessionCommand) => void>()(
    'sessions:command',
    'sessionCommand',
  ),

  DEBUG_LOG: send<(...values: unknown[]) => void>()('debug:log', 'debugLog'),

  SESSION_EVENT: push<SessionEvent>()('session:event', 'onSessionEvent'),
  WINDOW_CLOSE_REQUESTED: push<void>()('window:closeRequested', 'onCloseRequested'),
} as const;

type Table = typeof CHANNELS;
type ConstantsOf<Kind> = {
  [Constant in keyof Table]: Table[Constant] extends { kind: Kind } ? Constant : never;
}[keyof Table];

export type RequestConstant = ConstantsOf<'request'>;
export type SendConstant = ConstantsOf<'send'>;
export type PushConstant = ConstantsOf<'push'>;

/** The arguments and the result of a window's request or one-way send. */
export type SignatureOf<Constant extends RequestConstant | SendConstant> = NonNullable<
  Table[Constant]['signature']
>;
/** The value that a push carries. */
export type PushValue<Constant extends PushConstant> = Exclude<Table[Constant]['value'], undefined>;

type Promised<Signature> = Signature extends (...values: infer Arguments) => infer Result
  ? (...values: Arguments) => Promise<Result>
  : never;

/** What a window can do on the host, and nothing else: one member for each row of the table. */
export type WindowBridgeApi = {
  [Constant in RequestConstant as Table[Constant]['member']]: Promised<SignatureOf<Constant>>;
} & {
  [Constant in SendConstant as Table[Constant]['member']]: SignatureOf<Constant>;
} & {
  [Constant in PushConstant as Table[Constant]['member']]: (
    callback: (value: PushValue<Constant>) => void,
  ) => () => void;
};

interface Row<Kind, Name, Member> {
  readonly kind: Kind;
  readonly name: Name;
  readonly member: Member;
}

// The type of a row's arguments cannot be inferred together with its names, hence the two calls.
function request<Signature>() {
  return <Name extends string, Member extends string>(
    name: Name,
    member: Member,
  ): Row<'request', Name, Member> & { signature?: Signature } => ({ kind: 'request', name, member });
}

function send<Signature>() {
  return <Name extends string, Member extends string>(
    name: Name,
    member: Member,
  ): Row<'send', Name, Member> & { signature?: Signature } => ({ kind: 'send', name, member });
}

function push<Value>() {
  return <Name extends string, Member extends string>(
    name: Name,
    member: Member,
  ): Row<'push', Name, Member> & { value?: Value } => ({ kind: 'push', name, member });
}
