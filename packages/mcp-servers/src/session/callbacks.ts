import type { SessionToolCallbacks } from '@zentrove/session-tools-core/context';

// What only the host can do is told to it in lines of standard error that begin with a mark. No other line begins so.

const MARK = '__CALLBACK__';

/** A request for a secret comes as "auth_request" too: there is no form to wait for. */
export function createCallbacks(sessionId: string): SessionToolCallbacks {
  return {
    onPlanSubmitted: (planPath) => sendCallback('plan_submitted', { sessionId, planPath }),
    onAuthRequest: (request) => sendCallback('auth_request', request),
  };
}

/** Writes a line at once, so that lines of calls that run side by side never mix. */
function sendCallback(kind: string, members: object): void {
  process.stderr.write(`${MARK}${JSON.stringify({ __callback__: kind, ...members })}\n`);
}
