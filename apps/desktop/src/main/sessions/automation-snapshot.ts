import type { AutomationSystemMetadataSnapshot } from '@zentrove/core/automations/session-metadata';
import type { SessionFields } from '@zentrove/core/sessions/stored-session';

type KnownFields = Pick<SessionFields, 'permissionMode' | 'labels' | 'isFlagged' | 'sessionStatus' | 'name'>;

/** Gives what automations know of a session. Where it has no mode or status, it has that which is shown. */
export function describeForAutomations({
  permissionMode = 'ask',
  name: sessionName,
  labels,
  isFlagged,
  sessionStatus = 'todo',
}: Partial<KnownFields>): AutomationSystemMetadataSnapshot {
  return { permissionMode, sessionName, labels, isFlagged, sessionStatus };
}
