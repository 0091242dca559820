import type { SessionFields } from '@zentrove/core/sessions/stored-session';
import type { EventOfSession } from './session-events.ts';

export type SessionChanges = Partial<SessionFields>;

type Teller<Field extends keyof SessionFields> = (value: SessionChanges[Field]) => EventOfSession;

/** What windows hear when a field has a new value. Of the others they know already, or have no use for them. */
const tellers: { [Field in keyof SessionFields]?: Teller<Field> } = {
  name: (title) => (title === undefined ? { type: 'name_changed' } : { type: 'title_generated', title }),
  isFlagged: (isFlagged) => ({ type: isFlagged ? 'session_flagged' : 'session_unflagged' }),
  isArchived: (isArchived) => ({ type: isArchived ? 'session_archived' : 'session_unarchived' }),
  sessionStatus: (sessionStatus = '') => ({ type: 'session_status_changed', sessionStatus }),
  labels: (labels = []) => ({ type: 'labels_changed', labels }),
  enabledSourceSlugs: (enabledSourceSlugs = []) => ({ type: 'sources_changed', enabledSourceSlugs }),
  permissionMode: (permissionMode = 'ask') => ({ type: 'permission_mode_changed', permissionMode }),
  workingDirectory: (workingDirectory = '') => ({ type: 'working_directory_changed', workingDirectory }),
  model: (model) => ({ type: 'session_model_changed', model: model ?? null }),
  llmConnection: (connectionSlug = '') => ({ type: 'connection_changed', connectionSlug }),
  sharedUrl: (sharedUrl) =>
    sharedUrl ? { type: 'session_shared', sharedUrl } : { type: 'session_unshared' },
  queuedMessages: (queuedMessages = []) => ({ type: 'queue_changed', queuedMessages }),
};

export function describeChanges(changes: SessionChanges): EventOfSession[] {
  return (Object.keys(changes) as (keyof SessionFields)[]).flatMap((field) => describe(field, changes) ?? []);
}

function describe<Field extends keyof SessionFields>(
  field: Field,
  changes: SessionChanges,
): EventOfSession | undefined {
  return tellers[field]?.(changes[field]);
}
