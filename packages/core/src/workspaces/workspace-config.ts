import type { ThinkingLevel } from '../models/thinking-levels.ts';
import type { PermissionMode } from '../permissions/permission.ts';

/** What a workspace gives its new sessions. */
export interface WorkspaceDefaults {
  model?: string;
  thinkingLevel?: ThinkingLevel;
  permissionMode?: PermissionMode;
  enabledSourceSlugs?: string[];
  workingDirectory?: string;
  colorTheme?: string;
  defaultLlmConnection?: string;
}

/** A workspace's own `config.json`. People and agents edit it too, so any field may be missing. */
export interface WorkspaceConfig {
  /** The folder's own id. Windows, sessions and credentials use the id in the list of workspaces instead. */
  id?: string;
  name?: string;
  slug?: string;
  defaults?: WorkspaceDefaults;
  localMcpServers?: { enabled?: boolean };
  createdAt?: number;
  updatedAt?: number;
}
