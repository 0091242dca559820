import { reasonOf } from '@zentrove/core/text/reason-of';
import type { Workspace } from '#contract';

// What the creation of a workspace asks of the host.

/** Gives the workspace, or why the host refuses the folder, in words for the user. */
export async function createWorkspace(
  folderPath: string,
  name: string,
): Promise<{ workspace: Workspace } | { refusal: string }> {
  try {
    return { workspace: await window.windowBridge.createWorkspace(folderPath, name) };
  } catch (error) {
    console.error('Failed to create a workspace:', error);
    return { refusal: reasonOf(error) };
  }
}

/** Tells where a new workspace would lie, and whether there is something already. Without a folder, it lies in the usual one. */
export function checkPlace(slug: string, parentFolder?: string): Promise<{ exists: boolean; path: string }> {
  return window.windowBridge.checkWorkspaceSlug(slug, parentFolder);
}
