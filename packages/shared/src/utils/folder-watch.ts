import { existsSync, readdirSync, statSync, watch, type FSWatcher } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { debug } from './debug.ts';

type Listener = (path: string) => void;

/** What the watch of a folder and those of the folders inside have in common. */
interface WatchedTree {
  root: string;
  innerFolders?: RegExp;
  report: Listener;
}

// On Linux a recursive watch takes one of the system's watches for every file and holds up the host to set them.
const canWatchRecursively = process.platform === 'darwin' || process.platform === 'win32';
const FOLDERS_AT_ONCE = 25;
/** How far the time of a file may lie behind the clock. */
const FILE_TIME_LAG_MS = 10;

const sharedWatches = new Map<string, { listeners: Set<Listener>; watch: FolderWatch }>();

/**
 * Tells the name of each entry of a folder that appears, changes or goes, until the returned function is called.
 * The folders inside whose relative paths match `innerFolders` are watched too, and their entries told by relative
 * path. All who listen to a folder share the system's watches. Throws when the folder itself cannot be watched.
 */
export function watchFolder(folder: string, listener: Listener, innerFolders?: RegExp): () => void {
  const root = resolve(folder);
  // A folder that was removed and made again is another one, which the old watch knows nothing of.
  const { ino, birthtimeMs } = statSync(root);
  const key = [root, ino, birthtimeMs, innerFolders].join(' ');
  const shared = sharedWatches.get(key) ?? shareWatch(key, root, innerFolders);
  shared.listeners.add(listener);
  return () => {
    if (!shared.listeners.delete(listener) || shared.listeners.size > 0) return;
    sharedWatches.delete(key);
    shared.watch.close();
  };
}

function shareWatch(key: string, root: string, innerFolders?: RegExp) {
  const listeners = new Set<Listener>();
  const report = (path: string) => listeners.forEach((listener) => tell(listener, path));
  const shared = { listeners, watch: new FolderWatch({ root, innerFolders, report }, '') };
  sharedWatches.set(key, shared);
  return shared;
}

function tell(listener: Listener, path: string): void {
  try {
    listener(path);
  } catch (error) {
    console.error('[watchFolder] A listener failed:', path, error);
  }
}

class FolderWatch {
  #isOpen = true;
  readonly #tree: WatchedTree;
  readonly #path: string;
  readonly #folder: string;
  readonly #watcher: FSWatcher;
  readonly #innerWatches = new Map<string, FolderWatch>();

  /** What has changed in the folder since the given time is told at once. */
  constructor(tree: WatchedTree, path: string, changedSince = Infinity) {
    this.#tree = tree;
    this.#path = path;
    this.#folder = join(tree.root, path);
    const recursive = canWatchRecursively && tree.innerFolders !== undefined;
    this.#watcher = watch(this.#folder, { recursive }, (kind, name) => name && this.#notice(kind, name));
    this.#watcher.on('error', (error) => {
      debug('[watchFolder] A watch has ended:', this.#folder, error);
      this.close();
    });
    if (tree.innerFolders && !recursive) void this.#lookInside(changedSince);
  }

  close(): void {
    this.#isOpen = false;
    this.#watcher.close();
    this.#innerWatches.forEach((inner) => inner.close());
  }

  #notice(kind: string, name: string): void {
    // The end of the folder itself comes under its own name, as if it were an entry.
    if (name === basename(this.#folder) && !existsSync(this.#folder)) return;
    this.#tree.report(this.#pathOf(name));
    // What came into a new folder before its watch is told as well.
    if (kind === 'rename' && !canWatchRecursively) this.#watchInside(name, 0);
  }

  async #lookInside(changedSince: number): Promise<void> {
    const lookedAt = Date.now() - FILE_TIME_LAG_MS;
    const names = listNames(this.#folder);
    if (changedSince < Infinity) {
      for (const name of names) {
        if (changeTimeOf(join(this.#folder, name)) >= changedSince) this.#tree.report(this.#pathOf(name));
      }
    }
    // The host does not wait for the watches of thousands of sessions: those that come late tell what has changed
    // meanwhile. The newest sessions come last in the listing and change most.
    for (const [index, name] of names.toReversed().entries()) {
      const isLate = index >= FOLDERS_AT_ONCE;
      if (isLate && index % FOLDERS_AT_ONCE === 0) await nextTurn();
      if (!this.#isOpen) return;
      this.#watchInside(name, isLate ? Math.min(changedSince, lookedAt) : changedSince);
    }
  }

  #watchInside(name: string, changedSince: number): void {
    const path = this.#pathOf(name);
    if (!this.#tree.innerFolders?.test(path)) return;
    this.#innerWatches.get(name)?.close();
    this.#innerWatches.delete(name);
    try {
      const isFolder = statSync(join(this.#folder, name), { throwIfNoEntry: false })?.isDirectory();
      if (isFolder) this.#innerWatches.set(name, new FolderWatch(this.#tree, path, changedSince));
    } catch (error) {
      debug('[watchFolder] Cannot watch:', path, error);
    }
  }

  #pathOf(name: string): string {
    return this.#path ? `${this.#path}/${name}` : name;
  }
}

function listNames(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch (error) {
    debug('[watchFolder] Cannot list:', folder, error);
    return [];
  }
}

function changeTimeOf(path: string): number {
  try {
    return statSync(path).ctimeMs;
  } catch {
    return 0;
  }
}
