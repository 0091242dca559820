import { cutText } from './cut-text.ts';

/** In letters. Nobody gives a thing so long a name, but a stranger's file may hold one that takes a window seconds to draw. */
const LONGEST = 1000;

/** Gives a name, or another short text, as windows get it. */
export function toShownName(name: string): string;
export function toShownName(name: string | undefined): string | undefined;
export function toShownName(name: string | undefined): string | undefined {
  // A file may hold anything in its place.
  return typeof name === 'string' && name.length > LONGEST ? cutText(name, LONGEST).trim() : name;
}

/** Gives what to store when a window sends a name. One that it sends as it got it stands for the whole. */
export function toStoredName(sent: string, stored: string | undefined): string;
export function toStoredName(sent: string | undefined, stored: string | undefined): string | undefined;
export function toStoredName(sent: string | undefined, stored: string | undefined): string | undefined {
  return sent !== undefined && sent === toShownName(stored) ? stored : sent;
}
