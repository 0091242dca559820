import { existsSync } from 'node:fs';
import { debug } from '@zentrove/core/logging/debug';
import { permissionsConfigCache } from '../../permissions/permissions-config.ts';
import { getSessionFilePath } from '../../sessions/session-folders.ts';
import { readSessionHeader } from '../../sessions/session-reader.ts';
import { downloadStatusIcon, statusNeedsIconDownload } from '../../statuses/status-icons.ts';
import { loadStatusConfig } from '../../statuses/status-store.ts';
import { mayFetchIcon } from './icon-check.ts';
import type { WatchState } from './watch-state.ts';

export function handleWorkspaceConfigChange({ workspaceId, tell }: WatchState): void {
  debug('[ConfigWatcher] Workspace config.json changed:', workspaceId);
  tell('onWorkspaceConfigChange', workspaceId);
}

export function handleWorkspacePermissionsChange({ workspaceId, workspaceDir, tell }: WatchState): void {
  debug('[ConfigWatcher] Workspace permissions.json changed:', workspaceId);
  permissionsConfigCache.invalidateWorkspace(workspaceDir);
  tell('onWorkspacePermissionsChange', workspaceId);
}

export function handleAutomationsConfigChange({ workspaceId, tell }: WatchState): void {
  debug('[ConfigWatcher] automations.json changed:', workspaceId);
  tell('onAutomationsConfigChange', workspaceId);
}

export function handleLabelConfigChange({ workspaceId, tell }: WatchState): void {
  debug('[ConfigWatcher] Labels config.json changed:', workspaceId);
  tell('onLabelConfigChange', workspaceId);
}

export function handleViewsConfigChange({ workspaceId, tell }: WatchState): void {
  debug('[ConfigWatcher] views.json changed:', workspaceId);
  tell('onViewsConfigChange', workspaceId);
}

export function handleStatusIconChange({ workspaceId, tell }: WatchState, fileName: string): void {
  debug('[ConfigWatcher] Status icon changed:', workspaceId, fileName);
  tell('onStatusIconChange', workspaceId, fileName);
}

export function handleStatusConfigChange(watcher: WatchState): void {
  const { workspaceId, workspaceDir, tell } = watcher;
  debug('[ConfigWatcher] Statuses config.json changed:', workspaceId);
  for (const status of loadStatusConfig(workspaceDir).statuses) {
    if (status.icon && statusNeedsIconDownload(workspaceDir, status)) {
      void fetchIcon(watcher, status.id, status.icon);
    }
  }
  tell('onStatusConfigChange', workspaceId);
}

export function handleSessionMetadataChange({ workspaceDir, tell }: WatchState, sessionId: string): void {
  const path = getSessionFilePath(workspaceDir, sessionId);
  const header = existsSync(path) && readSessionHeader(path);
  if (header) tell('onSessionMetadataChange', sessionId, header);
}

async function fetchIcon(
  { workspaceId, workspaceDir, tell }: WatchState,
  statusId: string,
  url: string,
): Promise<void> {
  debug('[ConfigWatcher] Downloading status icon:', statusId);
  try {
    const path = (await mayFetchIcon(url)) && (await downloadStatusIcon(workspaceDir, statusId, url));
    if (!path) return;
    debug('[ConfigWatcher] Status icon downloaded:', statusId, path);
    tell('onStatusConfigChange', workspaceId);
  } catch (error) {
    debug('[ConfigWatcher] Status icon download failed:', statusId, error);
  }
}
