import { extractLabelId } from '@zentrove/core/labels/label-entries';
import type { SessionFilter } from '#contract/navigation-state';
import type { SessionMeta } from '../sessions/session-meta.ts';

/** Stands for any label. */
const ANY = '__all__';

/** Gives the sessions of a workspace that a list shows. The rule of a view is up to the list itself. */
export function filterSessionsByFilter(
  sessions: Iterable<SessionMeta>,
  filter: SessionFilter,
  workspaceId: string | null,
): SessionMeta[] {
  return [...sessions].filter(
    (session) =>
      !session.hidden &&
      (workspaceId === null || session.workspaceId === workspaceId) &&
      isAdmitted(session, filter),
  );
}

function isAdmitted(session: SessionMeta, filter: SessionFilter): boolean {
  const { isArchived = false, isFlagged = false, sessionStatus, labels = [] } = session;
  if (filter.kind === 'all') return true;
  if (filter.kind === 'archived') return isArchived;
  if (isArchived) return false;
  switch (filter.kind) {
    case 'flagged':
      return isFlagged;
    case 'state':
      return sessionStatus === filter.stateId;
    case 'label':
      return labels.some((entry) => filter.labelId === ANY || extractLabelId(entry) === filter.labelId);
    default:
      return true;
  }
}
