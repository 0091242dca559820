import { randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Workspace } from '@zentrove/core';
import { loadStoredConfig, saveConfig } from './stored-config.ts';

/** The folder for new workspaces. They are the user's own files, so `ZENTROVE_CONFIG_DIR` does not move it. */
export function getDefaultWorkspacesDir(): string {
  return join(homedir(), '.zentrove', 'workspaces');
}

export function getWorkspaces(): Workspace[] {
  return loadStoredConfig()?.workspaces ?? [];
}

/** Registers a folder as a workspace and creates it when it is missing. A folder that is known gets the new name. */
export function addWorkspace(name: string, rootPath: string): Workspace {
  const config = loadStoredConfig() ?? { workspaces: [], activeWorkspaceId: null, activeSessionId: null };
  const known = config.workspaces.find((workspace) => workspace.rootPath === rootPath);
  const workspace = { id: randomUUID(), createdAt: Date.now(), rootPath, ...known, name };
  mkdirSync(rootPath, { recursive: true });
  saveConfig({
    ...config,
    workspaces: known
      ? config.workspaces.map((other) => (other === known ? workspace : other))
      : [...config.workspaces, workspace],
    activeWorkspaceId: config.activeWorkspaceId ?? workspace.id,
  });
  return workspace;
}
