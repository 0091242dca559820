import { atom } from 'jotai';
import type { LoadedSkill, LoadedSource, SessionFilter } from '#contract';

// What several screens of a window share of the workspace that it shows.

export const windowWorkspaceIdAtom = atom<string | null>(null);
export const sourcesAtom = atom<LoadedSource[]>([]);
export const skillsAtom = atom<LoadedSkill[]>([]);
/** Which sessions are listed, also while the window shows something else than sessions. */
export const lastSessionsFilterAtom = atom<SessionFilter>({ kind: 'allSessions' });
