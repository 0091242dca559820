import { afterEach, describe, expect, test, vi } from 'vitest';

const importFor = async (platform: string) => {
  vi.resetModules();
  vi.stubGlobal('navigator', { platform });
  return import('./hotkeys.ts');
};
afterEach(() => vi.unstubAllGlobals());

const press = (key: string, code: string, ...modifiers: ('ctrl' | 'meta' | 'shift' | 'alt')[]) => ({
  key,
  code,
  ctrlKey: modifiers.includes('ctrl'),
  metaKey: modifiers.includes('meta'),
  shiftKey: modifiers.includes('shift'),
  altKey: modifiers.includes('alt'),
});

describe('matchesHotkey', () => {
  test.each([
    ['the letter that is typed', 'mod+n', press('n', 'KeyN', 'ctrl'), true],
    ['a letter with Shift', 'mod+shift+n', press('N', 'KeyN', 'ctrl', 'shift'), true],
    ['one Shift too many', 'mod+n', press('N', 'KeyN', 'ctrl', 'shift'), false],
    ['no modifier', 'mod+n', press('n', 'KeyN'), false],
    ['one Alt too many', 'mod+n', press('n', 'KeyN', 'ctrl', 'alt'), false],
    ['the modifier of a Mac', 'mod+n', press('n', 'KeyN', 'meta'), false],
    ['a Greek keyboard', 'mod+n', press('ν', 'KeyN', 'ctrl'), true],
    ['a French keyboard, where A lies in the place of Q', 'mod+q', press('a', 'KeyQ', 'ctrl'), false],
    ['a key of another layout that types no letter', 'mod+q', press("'", 'KeyQ', 'ctrl'), false],
    ['a digit of the number pad', 'mod+1', press('1', 'Numpad1', 'ctrl'), true],
    ['a digit key that types another character', 'mod+1', press('&', 'Digit1', 'ctrl'), false],
    ['the comma key, whatever it types', 'mod+,', press('б', 'Comma', 'ctrl'), true],
    ['a comma from another key', 'mod+,', press(',', 'KeyM', 'ctrl'), false],
    ['an arrow', 'mod+left', press('ArrowLeft', 'ArrowLeft', 'ctrl'), true],
    ['Tab backwards', 'tab', press('Tab', 'Tab', 'shift'), false],
  ])('%s', async (_, hotkey, event, expected) => {
    const { matchesHotkey } = await importFor('Linux x86_64');
    expect(matchesHotkey(event, hotkey)).toBe(expected);
  });

  test('takes Command on a Mac', async () => {
    const { matchesHotkey } = await importFor('MacIntel');
    expect(matchesHotkey(press('n', 'KeyN', 'meta'), 'mod+n')).toBe(true);
    expect(matchesHotkey(press('n', 'KeyN', 'ctrl'), 'mod+n')).toBe(false);
    expect(matchesHotkey(press('f', 'KeyF', 'ctrl', 'meta'), 'mod+f')).toBe(false);
  });
});

test.each([
  ['mod+shift+n', '⌘⇧N', 'Ctrl+Shift+N'],
  ['alt+mod+left', '⌥⌘←', 'Alt+Ctrl+←'],
  ['mod+,', '⌘,', 'Ctrl+,'],
  ['escape', 'Esc', 'Esc'],
  ['up', 'UP', 'UP'],
])('shows %s as %s on a Mac and as %s elsewhere', async (hotkey, onMac, elsewhere) => {
  expect((await importFor('MacIntel')).formatHotkeyDisplay(hotkey)).toBe(onMac);
  expect((await importFor('Win32')).formatHotkeyDisplay(hotkey)).toBe(elsewhere);
});
