/** A registered workspace: a folder on disk with sessions and settings of its own. */
export interface Workspace {
  id: string;
  name: string;
  rootPath: string;
  createdAt: number;
  slug?: string;
  iconUrl?: string;
  lastAccessedAt?: number;
}
