import { resolve } from 'node:path';
import { ConfigWatcher, type ConfigWatcherCallbacks } from './config-watcher.ts';

// All who follow the same files share one watcher, so that a change is read once, and a new icon fetched once.

const watchers = new Map<string, ConfigWatcher>();

/** Tells of changes in the user's own settings, which lie outside all workspaces. Returns what ends this. */
export function followSettings(callbacks: ConfigWatcherCallbacks): () => void {
  return follow('', callbacks);
}

/** Tells of changes in a workspace. Returns what ends this. */
export function followWorkspaceFiles(workspaceRoot: string, callbacks: ConfigWatcherCallbacks): () => void {
  return follow(resolve(workspaceRoot), callbacks);
}

function follow(workspaceRoot: string, callbacks: ConfigWatcherCallbacks): () => void {
  const watcher =
    watchers.get(workspaceRoot) ??
    new ConfigWatcher(workspaceRoot, callbacks, workspaceRoot ? 'workspace' : 'settings');
  watchers.set(workspaceRoot, watcher);
  watcher.listeners.add(callbacks);
  // Its drive may have been away when somebody else began to listen.
  watcher.start();
  return () => {
    if (!watcher.listeners.delete(callbacks) || watcher.listeners.size > 0) return;
    watchers.delete(workspaceRoot);
    watcher.stop();
  };
}
