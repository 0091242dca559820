import type { PermissionRequest, SessionEvent } from '../../shared/session-event.ts';
import type { Session } from '../../shared/session.ts';

/** Everything the host tells a window about a session, as it arrives. */
export type AgentEvent = SessionEvent;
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
