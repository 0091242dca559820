import type { LabelConfig } from '@zentrove/core/labels/label-config';
import { extractWorkspaceSlugFromPath } from '@zentrove/core/workspaces/workspace-slug';
import { atom } from 'jotai';
import type { LoadedSkill, LoadedSource, SessionFilter, Workspace } from '#contract';

// What several screens of a window share of the workspace that it shows.

export const windowWorkspaceIdAtom = atom<string | null>(null);
/** All that there are. */
export const workspacesAtom = atom<Workspace[]>([]);
/** Names the workspace's folder, and with it the skills that lie there. */
export const windowWorkspaceKeyAtom = atom((get) => {
  const workspaceId = get(windowWorkspaceIdAtom);
  const workspace = get(workspacesAtom).find(({ id }) => id === workspaceId);
  return workspace ? extractWorkspaceSlugFromPath(workspace.rootPath, workspace.id) : workspaceId;
});
/** Undefined until the host has told them, as are the skills. */
export const sourcesAtom = atom<LoadedSource[]>();
export const skillsAtom = atom<LoadedSkill[]>();
export const labelsAtom = atom<LabelConfig[]>([]);
/** Which sessions are listed, also while the window shows something else than sessions. */
export const lastSessionsFilterAtom = atom<SessionFilter>({ kind: 'allSessions' });
