/** The name of a workspace's folder, by which windows qualify the names of its skills. */
export function extractWorkspaceSlugFromPath(rootPath: string, fallbackId: string): string {
  return rootPath.split(/[/\\]/).findLast(Boolean) ?? fallbackId;
}
