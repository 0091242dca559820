import { useSyncExternalStore } from 'react';
import { follow, get, KEYS, set } from '../../environment/local-storage.ts';

// The folders in which the user has had agents work, for all windows. The latest one comes first.

const LIMIT = 25;

export function getRecentDirs(): string[] {
  const stored = get<unknown>(KEYS.recentWorkingDirs, []);
  return Array.isArray(stored) ? stored.filter((path) => typeof path === 'string' && path !== '') : [];
}

export function addRecentDir(path: string): void {
  const others = getRecentDirs().filter((known) => known !== path);
  set(KEYS.recentWorkingDirs, [path, ...others].slice(0, LIMIT));
}

/** Follows what is chosen anywhere, in other windows too. */
export function useRecentDirs(): readonly string[] {
  return useSyncExternalStore(subscribe, readSame);
}

let last: string[] = [];

/** The same list stays the same object. */
function readSame(): string[] {
  const dirs = getRecentDirs();
  const isSame = dirs.length === last.length && dirs.every((path, index) => path === last[index]);
  return isSame ? last : (last = dirs);
}

function subscribe(listener: () => void): () => void {
  return follow(KEYS.recentWorkingDirs, listener);
}
