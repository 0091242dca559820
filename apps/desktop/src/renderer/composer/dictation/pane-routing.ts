// A window can show several composers, and all of them hear each key. These rules say whose it is.

interface DictationShortcutOwnershipState {
  /** The composer for which the shortcut is held down. */
  pressedOwnerId: string | null;
  /** The composer that records. */
  dictatingOwnerId: string | null;
}

interface DictationShortcutRoutingInput {
  paneId: string;
  dictatingOwnerId: string | null;
  shortcutEnabled: boolean;
}

interface DictationShortcutKeyUpCleanupInput extends DictationShortcutRoutingInput {
  pressedOwnerId: string | null;
}

/** What all composers of a window share. */
export const dictationShortcutOwnershipState: DictationShortcutOwnershipState = {
  pressedOwnerId: null,
  dictatingOwnerId: null,
};

let lastPaneNumber = 0;
export const createDictationPaneId = () => `dictation-pane-${++lastPaneNumber}`;

/** The composer that records keeps the shortcut, so that the same keys end what they have begun. */
export function shouldHandleDictationShortcut({
  paneId,
  dictatingOwnerId,
  shortcutEnabled,
}: DictationShortcutRoutingInput): boolean {
  return dictatingOwnerId ? dictatingOwnerId === paneId : shortcutEnabled;
}

/** A composer that may no longer act on its press lets go of it, or nobody else could have the next one. */
export function shouldReleasePressedOwnerOnKeyUp(input: DictationShortcutKeyUpCleanupInput): boolean {
  return input.pressedOwnerId === input.paneId && !shouldHandleDictationShortcut(input);
}
