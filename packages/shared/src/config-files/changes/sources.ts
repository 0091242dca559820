import { existsSync } from 'node:fs';
import { debug } from '@zentrove/core/logging/debug';
import { permissionsConfigCache } from '../../permissions/permissions-config.ts';
import {
  downloadSourceIcon,
  loadSource,
  loadSourceGuide,
  loadWorkspaceSources,
  sourceNeedsIconDownload,
} from '../../sources/source-store.ts';
import { validateSource } from '../checks/sources.ts';
import { compareFolders } from './known-folders.ts';
import type { WatchState } from './watch-state.ts';

export function handleSourcesDirChange({
  workspaceDir,
  sourcesDir,
  knownSources,
  callbacks,
}: WatchState): void {
  debug('[ConfigWatcher] Sources directory changed');
  // A folder that was moved to the trash takes its permissions along, without a notice of their own.
  for (const slug of knownSources) permissionsConfigCache.invalidateSource(workspaceDir, slug);
  if (!existsSync(sourcesDir)) {
    const removed = [...knownSources];
    knownSources.clear();
    for (const slug of removed) callbacks.onSourceChange?.(slug, null);
    callbacks.onSourcesListChange?.([]);
    return;
  }
  try {
    const { added, removed } = compareFolders(sourcesDir, knownSources);
    for (const slug of added) {
      debug('[ConfigWatcher] New source folder:', slug);
      const source = loadSource(workspaceDir, slug);
      // A folder often comes before its file: the change of that file then reports the source.
      if (!source) continue;
      knownSources.add(slug);
      callbacks.onSourceChange?.(slug, source);
      callbacks.onSourceCreated?.(slug, source);
    }
    for (const slug of removed) {
      debug('[ConfigWatcher] Removed source folder:', slug);
      knownSources.delete(slug);
      callbacks.onSourceChange?.(slug, null);
      callbacks.onSourceDeleted?.(slug);
    }
    callbacks.onSourcesListChange?.(loadWorkspaceSources(workspaceDir));
  } catch (error) {
    debug('[ConfigWatcher] Error handling sources dir change:', error);
    callbacks.onError?.('sources/', error);
  }
}

export function handleSourceConfigChange(watcher: WatchState, slug: string): void {
  const { workspaceDir, knownSources, callbacks } = watcher;
  debug('[ConfigWatcher] Source config changed:', slug);
  const result = validateSource(workspaceDir, slug);
  if (!result.valid) {
    debug('[ConfigWatcher] Source validation failed:', slug, result.errors);
    callbacks.onValidationError?.(`sources/${slug}/config.json`, result);
    return;
  }
  const source = loadSource(workspaceDir, slug);
  if (source && !knownSources.has(slug)) {
    knownSources.add(slug);
    callbacks.onSourceCreated?.(slug, source);
  }
  if (source?.config.icon && sourceNeedsIconDownload(workspaceDir, slug, source.config)) {
    void fetchIcon(watcher, slug, source.config.icon);
  }
  callbacks.onSourceChange?.(slug, source);
}

export function handleSourceGuideChange({ workspaceDir, callbacks }: WatchState, slug: string): void {
  debug('[ConfigWatcher] Source guide changed:', slug);
  const guide = loadSourceGuide(workspaceDir, slug);
  if (guide) callbacks.onSourceGuideChange?.(slug, guide);
  const source = loadSource(workspaceDir, slug);
  if (source) callbacks.onSourceChange?.(slug, source);
}

export function handleSourcePermissionsChange({ workspaceDir, callbacks }: WatchState, slug: string): void {
  debug('[ConfigWatcher] Source permissions.json changed:', slug);
  permissionsConfigCache.invalidateSource(workspaceDir, slug);
  callbacks.onSourcePermissionsChange?.(slug);
}

async function fetchIcon({ workspaceDir, callbacks }: WatchState, slug: string, url: string): Promise<void> {
  debug('[ConfigWatcher] Downloading source icon:', slug);
  try {
    const path = await downloadSourceIcon(workspaceDir, slug, url);
    if (!path) return;
    debug('[ConfigWatcher] Source icon downloaded:', slug, path);
    callbacks.onSourceChange?.(slug, loadSource(workspaceDir, slug));
  } catch (error) {
    debug('[ConfigWatcher] Source icon download failed:', slug, error);
  }
}
