import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import type { Workspace } from '@zentrove/core';
import { getConfigDir } from './paths.ts';

/** What `config.json` holds. Keys that are not known here survive every load and save. */
export interface StoredConfig {
  workspaces: Workspace[];
  activeWorkspaceId: string | null;
  activeSessionId: string | null;
}

/** Gives null when there is no file, or none that can be used. */
export function loadStoredConfig(): StoredConfig | null {
  try {
    const config: unknown = JSON.parse(readFileSync(getConfigPath(), 'utf8').replace(/^\uFEFF/, ''));
    return isStoredConfig(config) ? config : null;
  } catch {
    return null;
  }
}

export function saveConfig(config: StoredConfig): void {
  const path = getConfigPath();
  mkdirSync(dirname(path), { recursive: true });
  if (existsSync(path) && !loadStoredConfig()) copyFileSync(path, `${path}.${Date.now()}.unreadable`);
  replaceFile(path, JSON.stringify(config, null, 2));
}

function getConfigPath(): string {
  return join(getConfigDir(), 'config.json');
}

function isStoredConfig(value: unknown): value is StoredConfig {
  return (
    typeof value === 'object' && value !== null && 'workspaces' in value && Array.isArray(value.workspaces)
  );
}

/** Whoever reads the file meanwhile sees the old text or the new one, never half of it. */
function replaceFile(path: string, text: string): void {
  const temporaryPath = `${path}.tmp`;
  try {
    writeFileSync(temporaryPath, text);
    renameSync(temporaryPath, path);
  } catch (error) {
    rmSync(temporaryPath, { force: true });
    throw error;
  }
}
