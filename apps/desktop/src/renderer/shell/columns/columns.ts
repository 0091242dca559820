import { atom } from 'jotai';
import { KEYS } from '../../environment/local-storage.ts';
import { createStoredAtom } from './stored-atom.ts';

// Which columns stand beside the chats, and how wide they are, in pixels.

export const isListVisibleAtom = createStoredAtom<boolean>(KEYS.sidebarVisible, true);
export const listWidthAtom = createStoredAtom<number>(KEYS.sessionListWidth, 280);
export const isSidePanelOpenAtom = createStoredAtom<boolean>(KEYS.rightSidebarVisible, false);
export const sidePanelWidthAtom = createStoredAtom<number>(KEYS.rightSidebarWidth, 300);

const isFocusModeOnAtom = createStoredAtom<boolean>(KEYS.focusModeEnabled, false);
/** A window may have been opened for one chat alone. It stays in focus mode. */
export const isFocusedWindowAtom = atom(
  () => new URLSearchParams(window.location.search).get('focused') === 'true',
);
/** In focus mode, nothing stands between the user and his chat. */
export const focusModeAtom = atom(
  (get) => get(isFocusedWindowAtom) || get(isFocusModeOnAtom),
  (get, set) => set(isFocusModeOnAtom, !get(isFocusModeOnAtom)),
);

/** Between the columns and the edge of the window. */
export const EDGE_SPACING = 6;
/** Between two columns. */
export const COLUMN_GAP = 5;
/** With less room than this beside the list, the side panel lies over the chat. */
const ROOM_FOR_SIDE_PANEL = 600;

/** The least width of the window at which the side panel stands beside the chat. */
export const sidePanelThresholdAtom = atom(
  (get) => ROOM_FOR_SIDE_PANEL + (get(isListVisibleAtom) ? get(listWidthAtom) : 0),
);
