import { extractWorkspaceSlugFromPath } from '@zentrove/core/workspaces/workspace-slug';
import { getWorkspaceByNameOrId, getWorkspaces } from '@zentrove/shared/settings/workspaces';
import type { Workspace } from '#contract';

/** Gives the workspace that a window means, by its id or name. */
export function findWorkspace(nameOrId: string): Workspace {
  const workspace = getWorkspaceByNameOrId(nameOrId);
  if (!workspace) throw new Error('Workspace not found');
  return workspace;
}

/**
 * As `findWorkspace`, also by the name of its folder, which is what skills and sources know of their workspace. Of several folders
 * with one name, the window means that of the workspace that it shows.
 */
export function findWorkspaceOfContent(key: string, shownWorkspaceId: string | null): Workspace | null {
  const workspaces = getWorkspaces();
  const named = workspaces.filter(({ rootPath }) => extractWorkspaceSlugFromPath(rootPath, '') === key);
  return (
    workspaces.find(({ id }) => id === key) ??
    named.find(({ id }) => id === shownWorkspaceId) ??
    named[0] ??
    getWorkspaceByNameOrId(key)
  );
}
