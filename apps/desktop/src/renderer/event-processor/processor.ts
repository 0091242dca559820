import { handleTextComplete, handleTextDelta } from './handlers/text.ts';
import { handleToolResult, handleToolStart } from './handlers/tool.ts';
import {
  handleComplete,
  handleError,
  handleInterrupted,
  handlePermissionRequest,
  handleTypedError,
  handleUserMessage,
} from './handlers/turn.ts';
import type { AgentEvent, ProcessResult, SessionState } from './types.ts';

/**
 * Folds one event into a session's state. It calls nothing outside itself and never changes the records that it
 * is given; what else the event asks for comes back as effects.
 */
export function processEvent(state: SessionState, event: AgentEvent): ProcessResult {
  switch (event.type) {
    case 'text_delta':
      return { state: handleTextDelta(state, event), effects: [] };
    case 'text_complete':
      return { state: handleTextComplete(state, event), effects: [] };
    case 'tool_start':
      return { state: handleToolStart(state, event), effects: [] };
    case 'tool_result':
      return { state: handleToolResult(state, event), effects: [] };
    case 'user_message':
      return handleUserMessage(state, event);
    case 'complete':
      return handleComplete(state, event);
    case 'error':
      return handleError(state, event);
    case 'typed_error':
      return handleTypedError(state, event);
    case 'interrupted':
      return handleInterrupted(state, event);
    case 'permission_request':
      return handlePermissionRequest(state, event);
    case 'title_generated':
      return { state: { ...state, session: { ...state.session, name: event.title } }, effects: [] };
    default:
      // A newer host may tell of things that this window does not show.
      return { state: { ...state, session: { ...(state as SessionState).session } }, effects: [] };
  }
}
