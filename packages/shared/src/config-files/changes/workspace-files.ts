import { existsSync } from 'node:fs';
import { debug } from '@zentrove/core/logging/debug';
import { permissionsConfigCache } from '../../permissions/permissions-config.ts';
import { getSessionFilePath } from '../../sessions/session-folders.ts';
import { readSessionHeader } from '../../sessions/session-reader.ts';
import { downloadStatusIcon, statusNeedsIconDownload } from '../../statuses/status-icons.ts';
import { loadStatusConfig } from '../../statuses/status-store.ts';
import type { WatchState } from './watch-state.ts';

export function handleWorkspacePermissionsChange({ workspaceId, workspaceDir, callbacks }: WatchState): void {
  debug('[ConfigWatcher] Workspace permissions.json changed:', workspaceId);
  permissionsConfigCache.invalidateWorkspace(workspaceDir);
  callbacks.onWorkspacePermissionsChange?.(workspaceId);
}

export function handleAutomationsConfigChange({ workspaceId, callbacks }: WatchState): void {
  debug('[ConfigWatcher] automations.json changed:', workspaceId);
  callbacks.onAutomationsConfigChange?.(workspaceId);
}

export function handleLabelConfigChange({ workspaceId, callbacks }: WatchState): void {
  debug('[ConfigWatcher] Labels config.json changed:', workspaceId);
  callbacks.onLabelConfigChange?.(workspaceId);
}

export function handleStatusIconChange({ workspaceId, callbacks }: WatchState, fileName: string): void {
  debug('[ConfigWatcher] Status icon changed:', workspaceId, fileName);
  callbacks.onStatusIconChange?.(workspaceId, fileName);
}

export function handleStatusConfigChange(watcher: WatchState): void {
  const { workspaceId, workspaceDir, callbacks } = watcher;
  debug('[ConfigWatcher] Statuses config.json changed:', workspaceId);
  for (const status of loadStatusConfig(workspaceDir).statuses) {
    if (status.icon && statusNeedsIconDownload(workspaceDir, status)) {
      void fetchIcon(watcher, status.id, status.icon);
    }
  }
  callbacks.onStatusConfigChange?.(workspaceId);
}

export function handleSessionMetadataChange(
  { workspaceDir, callbacks }: WatchState,
  sessionId: string,
): void {
  const path = getSessionFilePath(workspaceDir, sessionId);
  // Every agent watches too, but only the host asks for the sessions, and they are saved all the time.
  if (!callbacks.onSessionMetadataChange || !existsSync(path)) return;
  const header = readSessionHeader(path);
  if (header) callbacks.onSessionMetadataChange(sessionId, header);
}

async function fetchIcon(
  { workspaceId, workspaceDir, callbacks }: WatchState,
  statusId: string,
  url: string,
): Promise<void> {
  debug('[ConfigWatcher] Downloading status icon:', statusId);
  try {
    const path = await downloadStatusIcon(workspaceDir, statusId, url);
    if (!path) return;
    debug('[ConfigWatcher] Status icon downloaded:', statusId, path);
    callbacks.onStatusConfigChange?.(workspaceId);
  } catch (error) {
    debug('[ConfigWatcher] Status icon download failed:', statusId, error);
  }
}
