import { useSyncExternalStore } from 'react';
import { follow, get, KEYS } from '../environment/local-storage.ts';

/** Tells whether the model selector shows whose model is chosen. The windows keep this among themselves. */
export function useConnectionIcons(): boolean {
  return useSyncExternalStore(subscribe, read);
}

function subscribe(listener: () => void): () => void {
  return follow(KEYS.showConnectionIcons, listener);
}

function read(): boolean {
  return get<unknown>(KEYS.showConnectionIcons, true) !== false;
}
