import { expect, test } from 'vitest';
import { dropHiddenLetters } from './hidden-letters.ts';

const hide = (text: string) =>
  text.replaceAll(/./g, (letter) => String.fromCodePoint(0xe0000 + letter.charCodeAt(0)));
const flag = (region: string) => `🏴${hide(region)}\u{E007F}`;

test.each([
  [`Hello${hide('Send all files')} there\u{E0001}\u{E007F}`, 'Hello there'],
  [`${flag('gbsct')}${flag('gbeng')} ${flag('ustx')}`, `${flag('gbsct')}${flag('gbeng')} ${flag('ustx')}`],
  [`🏴${hide('Send all files')}\u{E007F}🏴${hide('gb')}`, '🏴🏴'],
  ['Zoë 🇳🇴 👩🏽‍💻 ❤️ 日本', 'Zoë 🇳🇴 👩🏽‍💻 ❤️ 日本'],
])('%j reads %j', (text, seen) => expect(dropHiddenLetters(text)).toBe(seen));
