import { atom } from 'jotai';
import type { SessionMeta } from '../sessions/session-meta.ts';
import { selectSessions } from '../sessions/sessions.ts';

/** What the session list shows of a session. */
export type ListedSession = Pick<
  SessionMeta,
  'id' | 'name' | 'preview' | 'lastMessageAt' | 'isProcessing' | 'hasUnread' | 'hidden'
>;

const shownFieldsAtom = selectSessions([
  ...(['id', 'name', 'preview', 'lastMessageAt', 'isProcessing', 'hasUnread', 'hidden'] as const),
]);

/** The sessions of the list, the latest first. */
export const listedSessionsAtom = atom<ListedSession[]>((get) =>
  get(shownFieldsAtom)
    .filter(({ hidden }) => !hidden)
    .sort((a, b) => b.lastMessageAt - a.lastMessageAt),
);
