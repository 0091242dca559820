/**
 * A registered workspace: a folder on disk with sessions and settings of its own. Three texts stand for one, and each has
 * its word: `workspaceId` is the id in this record, `workspaceRoot` the folder's path, `workspaceKey` the folder's name.
 */
export interface Workspace {
  id: string;
  name: string;
  /** The `workspaceRoot`. */
  rootPath: string;
  createdAt: number;
  slug?: string;
  iconUrl?: string;
  lastAccessedAt?: number;
}
