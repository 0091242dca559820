import type { Base64 } from '../value-codec.ts';

/** Longer lists of arguments overflow the stack. */
const PIECE = 0x8000;

export const base64: Base64 = {
  fromBytes(bytes) {
    let text = '';
    for (let start = 0; start < bytes.length; start += PIECE) {
      text += String.fromCharCode(...bytes.subarray(start, start + PIECE));
    }
    return btoa(text);
  },
  toBytes(text) {
    const characters = atob(text);
    const bytes = new Uint8Array(characters.length);
    for (let index = 0; index < bytes.length; index++) bytes[index] = characters.charCodeAt(index);
    return bytes;
  },
};
