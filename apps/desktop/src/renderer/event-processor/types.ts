import type { PermissionRequest, Session, SessionEvent } from '#contract';

/** What the host tells a window about one session. */
export type AgentEvent = Extract<SessionEvent, { sessionId: string }>;
export type EventOf<Type extends AgentEvent['type']> = Extract<AgentEvent, { type: Type }>;

/** The text block that is arriving. */
export interface StreamingState {
  content: string;
  turnId?: string;
}

export interface SessionState {
  session: Session;
  streaming: StreamingState | null;
}

/** What an event asks of whoever applies it. The processor itself does nothing but describe it. */
export type Effect = { type: 'permission_request'; request: PermissionRequest };

export interface ProcessResult {
  state: SessionState;
  effects: Effect[];
}
