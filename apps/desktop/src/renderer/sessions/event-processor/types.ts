import type { Session, SessionEvent } from '#contract';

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
  /** Null while no text is arriving. */
  streaming: StreamingState | null;
}

/**
 * The events that ask something of whoever applies them, and change nothing in the session. The processor only hands
 * them on.
 */
export type Effect = EventOf<
  | 'permission_request'
  | 'credential_request'
  | 'request_user_input'
  | 'draft_message_request'
  | 'draft_recipient_resolved'
  | 'request_closed'
  | 'permission_mode_changed'
>;

export interface ProcessResult {
  state: SessionState;
  effects: Effect[];
}
