import { useAtomValue } from 'jotai';
import type { SessionFilter } from '#contract/navigation-state';
import type { SessionMeta } from '../sessions/session-meta.ts';
import { selectSessions } from '../sessions/sessions.ts';

const SHOWN_FIELDS = [
  ...(['id', 'name', 'preview', 'hidden', 'lastMessageAt', 'lastMessageRole', 'lastFinalMessageId'] as const),
  ...(['isProcessing', 'hasUnread', 'isAsyncOperationOngoing', 'isArchived', 'isFlagged'] as const),
  ...(['sessionStatus', 'labels', 'awaitsSecret'] as const),
];

/** What the session list shows of a session, and asks it for. */
export type ListedSession = Pick<SessionMeta, (typeof SHOWN_FIELDS)[number]>;

const listedSessionsAtom = selectSessions([...SHOWN_FIELDS]);
/** The rules of views ask for more, some of which changes with each message. */
const viewedSessionsAtom = selectSessions([
  ...SHOWN_FIELDS,
  ...(['createdAt', 'messageCount', 'permissionMode', 'model', 'tokenUsage'] as const),
]);

/**
 * All sessions of the workspace, for a list with that filter. They stay the same until something changes that it shows, or by
 * which it filters, however much their agents write meanwhile.
 */
export function useListedSessions(filter?: SessionFilter): readonly ListedSession[] {
  return useAtomValue(filter?.kind === 'view' ? viewedSessionsAtom : listedSessionsAtom);
}
