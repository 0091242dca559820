import { isMac } from '../environment/platform.ts';

/** These keys are known by their place on the keyboard, whatever character the layout gives them. */
const KEY_CODES: Record<string, string> = {
  '[': 'BracketLeft',
  ']': 'BracketRight',
  ',': 'Comma',
  '.': 'Period',
  left: 'ArrowLeft',
  right: 'ArrowRight',
  up: 'ArrowUp',
  down: 'ArrowDown',
  escape: 'Escape',
  tab: 'Tab',
};

const KEY_NAMES: Record<string, string> = {
  mod: isMac ? '⌘' : 'Ctrl',
  shift: isMac ? '⇧' : 'Shift',
  alt: isMac ? '⌥' : 'Alt',
  escape: 'Esc',
  tab: 'Tab',
  left: '←',
  right: '→',
};

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'metaKey' | 'ctrlKey' | 'shiftKey' | 'altKey'>;

export function matchesHotkey(event: KeyPress, hotkey: string): boolean {
  const tokens = hotkey.toLowerCase().split('+');
  // The other key belongs to the system: on a Mac, Control moves in texts.
  const [isMod, isSystem] = isMac ? [event.metaKey, event.ctrlKey] : [event.ctrlKey, event.metaKey];
  return (
    isKey(event, tokens.at(-1) ?? '') &&
    !isSystem &&
    isMod === tokens.includes('mod') &&
    event.shiftKey === tokens.includes('shift') &&
    event.altKey === tokens.includes('alt')
  );
}

/** Writes a hotkey as the user's keyboard shows it: "⌘⇧N" on a Mac, "Ctrl+Shift+N" elsewhere. */
export function formatHotkeyDisplay(hotkey: string): string {
  const tokens = hotkey.toLowerCase().split('+');
  return tokens.map((token) => KEY_NAMES[token] ?? token.toUpperCase()).join(isMac ? '' : '+');
}

function isKey({ key, code }: KeyPress, token: string): boolean {
  const placeOnKeyboard = KEY_CODES[token];
  if (placeOnKeyboard) return code === placeOnKeyboard;
  // On a keyboard that writes Greek or Russian, the place of the key tells the letter.
  return key.toLowerCase() === token || (OTHER_SCRIPT.test(key) && code.toLowerCase() === `key${token}`);
}

/** Not for a French keyboard: its A lies where others have Q, so whoever selects all text would end the app. */
const OTHER_SCRIPT = /^[^\p{ASCII}\p{Script=Latin}]/u;
