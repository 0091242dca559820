import { normalizeShortcutKey, parseShortcut, serializeShortcut } from './shortcut.ts';

/** Which Alt keys are held. With both false, neither is known to be: not every layout tells of them. */
export interface AltSideState {
  left: boolean;
  right: boolean;
}

export const NO_ALT_SIDE: AltSideState = { left: false, right: false };

const MODIFIER_KEY_CODES = new Set(
  ['Shift', 'Control', 'Meta', 'Alt'].flatMap((name) => [`${name}Left`, `${name}Right`]),
);

/** Keys that stand in the same place on every layout. */
const KEY_CODE_TOKENS = new Map([
  ['Space', 'space'],
  ['Enter', 'enter'],
  ['Escape', 'escape'],
  ['Tab', 'tab'],
  ['ArrowLeft', 'left'],
  ['ArrowRight', 'right'],
  ['ArrowUp', 'up'],
  ['ArrowDown', 'down'],
  ['Comma', ','],
  ['Period', '.'],
  ['Slash', '/'],
  ['Semicolon', ';'],
  ['Quote', "'"],
  ['Backquote', '`'],
  ['Minus', '-'],
  ['Equal', '='],
  ['BracketLeft', '['],
  ['BracketRight', ']'],
  ['Backslash', '\\'],
]);

/** To be called with each key-down and key-up, before anything else looks at it. */
export function updateAltSideState(state: AltSideState, event: KeyboardEvent): AltSideState {
  const isDown = event.type === 'keydown';
  if (event.code === 'AltLeft') return { ...state, left: isDown };
  if (event.code === 'AltRight') return { ...state, right: isDown };
  return state;
}

export function isModifierOnlyEvent({ code }: KeyboardEvent): boolean {
  return MODIFIER_KEY_CODES.has(code);
}

export function matchesDictationShortcut(
  event: KeyboardEvent,
  shortcut: string,
  altSides: AltSideState,
): boolean {
  const { key, ctrl, meta, shift, alt } = parseShortcut(shortcut);
  if (event.repeat || getKeyTokenFromEvent(event) !== key) return false;
  // On some layouts the right Alt key reports itself as Ctrl and Alt.
  const isCtrlOfAltGraph = alt !== 'none' && !ctrl && event.getModifierState('AltGraph');
  const hasCtrl = event.ctrlKey && !isCtrlOfAltGraph;
  if (hasCtrl !== ctrl || event.metaKey !== meta || event.shiftKey !== shift) return false;
  if (event.altKey !== (alt !== 'none')) return false;
  return alt === 'none' || alt === 'any' || altSides[alt] || (!altSides.left && !altSides.right);
}

/** Gives the shortcut that the user presses, or null as long as he holds modifiers alone. */
export function createShortcutFromEvent(event: KeyboardEvent, altSides: AltSideState): string | null {
  const key = getKeyTokenFromEvent(event);
  if (isModifierOnlyEvent(event) || !key) return null;
  const { ctrlKey: ctrl, metaKey: meta, shiftKey: shift, altKey } = event;
  const { left, right } = altSides;
  const side = left === right ? 'any' : left ? 'left' : 'right';
  return serializeShortcut({ key, ctrl, meta, shift, alt: altKey ? side : 'none' });
}

/** By the place of letters and digits on the keyboard: Option with "m" prints "µ". */
function getKeyTokenFromEvent({ code, key }: KeyboardEvent): string {
  const [, character] = /^(?:Key|Digit)(.+)/.exec(code) ?? [];
  return character?.toLowerCase() ?? KEY_CODE_TOKENS.get(code) ?? normalizeShortcutKey(key);
}
