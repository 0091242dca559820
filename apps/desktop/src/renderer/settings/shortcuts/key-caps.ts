import { isMac } from '../../environment/platform.ts';

const MAC_KEYS = /[⌘⇧⌥←→]|Tab|Esc|./gu;

/** Gives each key of a hotkey, in the order in which it is written. */
export function splitKeyCaps(hotkey: string, forMac = isMac): string[] {
  return forMac ? (hotkey.match(MAC_KEYS) ?? []) : hotkey.split('+');
}
