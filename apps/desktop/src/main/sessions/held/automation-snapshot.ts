import type { AutomationSystemMetadataSnapshot } from '@zentrove/core/automations/session-metadata';
import type { SessionMetadata } from '@zentrove/core/sessions/stored-session';

type KnownFields = Pick<
  SessionMetadata,
  'permissionMode' | 'labels' | 'isFlagged' | 'sessionStatus' | 'awaitedStatus' | 'name'
>;

/**
 * Gives what automations know of a session. Where it has no mode or status, it has that which is shown. That the workspace gets to
 * know a status is no news of the session.
 */
export function describeForAutomations({
  permissionMode = 'ask',
  name: sessionName,
  labels,
  isFlagged,
  sessionStatus: shownStatus = 'todo',
  awaitedStatus: sessionStatus = shownStatus,
}: Partial<KnownFields>): AutomationSystemMetadataSnapshot {
  return { permissionMode, sessionName, labels, isFlagged, sessionStatus };
}
