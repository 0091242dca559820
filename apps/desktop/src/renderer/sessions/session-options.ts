import { DEFAULT_IMAGE_MODEL } from '@zentrove/core/models/image-models';
import { DEFAULT_THINKING_LEVEL, type ThinkingLevel } from '@zentrove/core/models/thinking-levels';
import type { PermissionMode } from '@zentrove/core/permissions/permission';
import { atom } from 'jotai';
import { selectSessions } from './sessions.ts';

/** What the composer of a session offers to choose. */
export interface SessionOptions {
  /** The most thinking, for the next message alone. */
  ultrathinkEnabled: boolean;
  permissionMode: PermissionMode;
  thinkingLevel: ThinkingLevel;
  imageModel: string;
}

export type SessionOptionUpdates = Partial<SessionOptions>;
/** Those that no session's record holds. */
type WindowOptions = Partial<Pick<SessionOptions, 'ultrathinkEnabled'>>;

export const defaultSessionOptions: SessionOptions = {
  ultrathinkEnabled: false,
  permissionMode: 'allow-all',
  thinkingLevel: DEFAULT_THINKING_LEVEL,
  imageModel: DEFAULT_IMAGE_MODEL,
};

/** A session without options begins with the usual ones. */
export function mergeSessionOptions(
  current: SessionOptions | undefined,
  updates: SessionOptionUpdates,
): SessionOptions {
  return { ...defaultSessionOptions, ...current, ...updates };
}

export const windowOptionsAtom = atom<ReadonlyMap<string, WindowOptions>>(new Map());

export const changeWindowOptionsAtom = atom(null, (get, set, sessionId: string, updates: WindowOptions) => {
  const known = get(windowOptionsAtom);
  set(windowOptionsAtom, new Map(known).set(sessionId, { ...known.get(sessionId), ...updates }));
});

const chosenFieldsAtom = selectSessions(['id', 'permissionMode', 'thinkingLevel', 'imageModel']);

/** The options of each session. One without an entry has the defaults. */
export const sessionOptionsAtom = atom<ReadonlyMap<string, SessionOptions>>((get) => {
  const ofWindow = get(windowOptionsAtom);
  const options = new Map<string, SessionOptions>();
  for (const { id, ...chosen } of get(chosenFieldsAtom)) {
    const { permissionMode = 'allow-all', thinkingLevel = DEFAULT_THINKING_LEVEL } = chosen;
    const { imageModel = DEFAULT_IMAGE_MODEL } = chosen;
    const isUsual =
      permissionMode === 'allow-all' &&
      thinkingLevel === DEFAULT_THINKING_LEVEL &&
      imageModel === DEFAULT_IMAGE_MODEL;
    if (isUsual && !ofWindow.has(id)) continue;
    const ofSession = { permissionMode, thinkingLevel, imageModel };
    options.set(id, mergeSessionOptions(undefined, { ...ofWindow.get(id), ...ofSession }));
  }
  return options;
});
