/** The name of a workspace's folder, by which windows qualify the names of its skills. */
export function extractWorkspaceSlugFromPath(workspaceRoot: string, fallbackId: string): string {
  return workspaceRoot.split(/[/\\]/).findLast(Boolean) ?? fallbackId;
}
