import { atom } from 'jotai';
import { atomFamily } from 'jotai-family';
import type { Session } from '#contract';
import { mergeLoadedMessages } from './loaded-messages.ts';

// What a window knows of its workspace's sessions. Each lives in an atom of its own, so that one that is
// streaming draws only the views that show it; lists read the light records of the map.

/** What lists show of a session: everything but its messages. */
export type SessionMeta = Pick<Session, 'id' | 'workspaceId' | 'name' | 'lastMessageAt' | 'isProcessing'>;

export const windowWorkspaceIdAtom = atom<string | null>(null);
export const sessionAtomFamily = atomFamily((_sessionId: string) => atom<Session | null>(null));
export const sessionMetaMapAtom = atom<ReadonlyMap<string, SessionMeta>>(new Map());
/** The sessions whose atom holds all their messages. */
export const loadedSessionsAtom = atom<ReadonlySet<string>>(new Set<string>());

/** Takes the host's list, which carries no messages, in place of all that the window knew. */
export const initializeSessionsAtom = atom(null, (get, set, sessions: Session[]) => {
  const listed = new Set(sessions.map(({ id }) => id));
  for (const id of get(sessionMetaMapAtom).keys()) {
    if (!listed.has(id)) sessionAtomFamily.remove(id);
  }
  set(loadedSessionsAtom, new Set<string>());
  for (const session of sessions) set(sessionAtomFamily(session.id), session);
  set(sessionMetaMapAtom, new Map(sessions.map((session) => [session.id, extractSessionMeta(session)])));
});

/** Adds a session that the host has just created; it is complete and never has to be loaded. */
export const addSessionAtom = atom(null, (get, set, session: Session) => {
  set(updateSessionAtom, session.id, () => session);
  set(loadedSessionsAtom, new Set(get(loadedSessionsAtom)).add(session.id));
});

export const updateSessionAtom = atom(
  null,
  (get, set, sessionId: string, update: (session: Session | null) => Session | null) => {
    const session = update(get(sessionAtomFamily(sessionId)));
    set(sessionAtomFamily(sessionId), session);
    if (!session) return;
    const metaMap = get(sessionMetaMapAtom);
    const meta = extractSessionMeta(session);
    // Most events add words to a message and change nothing that a list shows.
    if (isSameMeta(metaMap.get(sessionId), meta)) return;
    set(sessionMetaMapAtom, new Map(metaMap).set(sessionId, meta));
  },
);

const pendingLoads = new Map<string, Promise<Session | null>>();

/** Loads a session's messages when something first shows it; later calls give what the window has. */
export const ensureSessionMessagesLoadedAtom = atom(null, (get, set, sessionId: string) => {
  if (get(loadedSessionsAtom).has(sessionId)) return Promise.resolve(get(sessionAtomFamily(sessionId)));
  const pending = pendingLoads.get(sessionId);
  if (pending) return pending;

  const load = async () => {
    const stored = await window.windowBridge.getSessionMessages(sessionId);
    // Events have gone on meanwhile: what the window knows now counts, not what it knew when it asked.
    const live = get(sessionAtomFamily(sessionId));
    if (!stored) return live;
    const session = live ? mergeLoadedMessages(live, stored) : stored;
    set(sessionAtomFamily(sessionId), session);
    set(loadedSessionsAtom, new Set(get(loadedSessionsAtom)).add(sessionId));
    return session;
  };
  const started = load().finally(() => pendingLoads.delete(sessionId));
  pendingLoads.set(sessionId, started);
  return started;
});

export function extractSessionMeta({
  id,
  workspaceId,
  name,
  lastMessageAt,
  isProcessing,
}: Session): SessionMeta {
  return { id, workspaceId, name, lastMessageAt, isProcessing };
}

function isSameMeta(known: SessionMeta | undefined, next: SessionMeta): boolean {
  return (
    !!known && Object.entries(next).every(([field, value]) => known[field as keyof SessionMeta] === value)
  );
}
