import { z } from 'zod';
import { type LlmConnection, LlmConnectionSchema } from '../models/llm-connection-schema.ts';
import { type Workspace, WorkspaceSchema } from '../workspaces/workspace.ts';
import type { AppSettings } from './app-settings.ts';

export const StoredConfigSchema = z.object({
  workspaces: z.array(WorkspaceSchema),
  activeWorkspaceId: z.string().nullable(),
  activeSessionId: z.string().nullable(),
  llmConnections: z.array(LlmConnectionSchema).optional(),
  defaultLlmConnection: z.string().optional(),
});

/** The next connection of its kind gets the same slug, and conversations that have begun with this one must not go there. */
export interface RemovedLlmConnection extends Pick<LlmConnection, 'slug' | 'baseUrl'> {
  removedAt: number;
}

/** What `config.json` holds. Keys that are not known here survive every load and save. */
export interface StoredConfig extends z.infer<typeof StoredConfigSchema>, Partial<AppSettings> {
  // Here with the fields that their checks leave out.
  workspaces: Workspace[];
  llmConnections?: LlmConnection[];

  // Not checked, like the settings of the app: a wrong one must not make the whole file invalid.
  removedLlmConnections?: RemovedLlmConnection[];
  gitBashPath?: string;
  dismissedUpdateVersion?: string;
  /** That of new chats. */
  thinkingLevel?: string;
}
