import { z } from 'zod';

export const WorkspaceSchema = z.object({
  id: z.string().min(1),
  name: z.string().min(1),
  slug: z.string().optional(),
  createdAt: z.int().positive(),
  /** Some files hold it, and nothing reads it. */
  sessionId: z.string().optional(),
  iconUrl: z.string().optional(),
});

/**
 * A registered workspace: a folder on disk with sessions and settings of its own. Three texts stand for one, and each has
 * its word: `workspaceId` is the id in this record, `workspaceRoot` the folder's path, `workspaceKey` the folder's name.
 */
export interface Workspace extends z.infer<typeof WorkspaceSchema> {
  /** The `workspaceRoot`. Not checked: an entry without one is left out when the settings are loaded. */
  rootPath: string;
  lastAccessedAt?: number;
}
