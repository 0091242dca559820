import { describe, expect, test } from 'vitest';
import {
  DEFAULT_THEME,
  getShikiTheme,
  hexToRgbValues,
  mergeThemes,
  themeToCSS,
  type ThemeFile,
} from './theme.ts';

test.each([
  ['#abc', 1, '170, 187, 204'],
  ['fff', 0.7, '179, 179, 179'],
  ['#4F6AF5', 1, '79, 106, 245'],
  ['#dbd7caee', 1, undefined],
  ['rgba(0, 0, 0, 0.4)', 1, undefined],
])('the channels of %s at factor %d are %s', (color, factor, channels) => {
  expect(hexToRgbValues(color, factor)).toBe(channels);
});

describe('a theme as style declarations', () => {
  test('surfaces follow the background', () => {
    expect(themeToCSS(DEFAULT_THEME)).toBe(
      [
        '--background: #fbfbf9;',
        '--foreground: #252116;',
        '--foreground-rgb: 37, 33, 22;',
        '--accent: #4f6af5;',
        '--accent-rgb: 55, 74, 172;',
        '--info: #d97706;',
        '--success: #16a34a;',
        '--destructive: #dc2626;',
        '--paper: #fbfbf9;',
        '--navigator: #fbfbf9;',
        '--input: #fbfbf9;',
        '--popover: #fbfbf9;',
        '--popover-solid: #fbfbf9;',
        '--theme-mode: solid;',
      ].join('\n  '),
    );
  });

  test.each<[ThemeFile, isDark: boolean, contains: string, lacks: string]>([
    [{ accent: 'red' }, false, '--paper: var(--background);', '--background:'],
    [{ popover: 'navy' }, false, '--popover-solid: navy;', 'popover-solid: var'],
    [
      { accent: 'red', info: 'gold', dark: { accent: 'pink' } },
      true,
      '--accent: pink;\n  --info: gold;',
      'red',
    ],
    [{ foreground: '#fff', dark: { foreground: '#dbd7caee' } }, true, '--foreground: #dbd7caee;', '-rgb'],
    [{ mode: 'scenic', dark: {} }, true, '--theme-mode: scenic;', 'solid;'],
  ])('%j, dark: %s', (theme, isDark, contains, lacks) => {
    expect(themeToCSS(theme, isDark)).toContain(contains);
    expect(themeToCSS(theme, isDark)).not.toContain(lacks);
  });

  test.each(['red; } body { display: none', 'red}', '{', 'red /* ', 'rgb(1, 2, 3', 'red\\', '"red'])(
    '%j is no colour',
    (value) => {
      expect(themeToCSS({ accent: value, paper: value, background: 'white' })).toBe(
        themeToCSS({ background: 'white' }),
      );
    },
  );

  test.each(['red ', '#f00', 'rgba(0, 0, 0, 0.4) ', 'color-mix(in oklch, var(--info) 50%, red)'])(
    '%j is a colour',
    (value) => expect(themeToCSS({ info: value })).toContain(`--info: ${value};`),
  );
});

test('merging takes colours, mode and picture, also those of dark mode', () => {
  const base: ThemeFile = {
    name: 'Base',
    accent: 'red',
    info: 'gold',
    dark: { accent: 'pink', info: 'tan' },
  };
  expect(
    mergeThemes(base, { name: 'Mine', accent: 'blue', mode: 'scenic', dark: { accent: 'navy' } }),
  ).toEqual({
    name: 'Base',
    accent: 'blue',
    info: 'gold',
    mode: 'scenic',
    dark: { accent: 'navy', info: 'tan' },
  });
  expect(mergeThemes(base, { accent: 'blue' }).dark).toBe(base.dark);
  expect(mergeThemes(undefined, base)).toBe(base);
  expect(mergeThemes(base, undefined)).toBe(base);
  expect(mergeThemes(undefined, undefined)).toEqual({});
});

test('code blocks fall back to the default highlighting of their mode', () => {
  expect(getShikiTheme({ dark: 'nord' }, true)).toBe('nord');
  expect(getShikiTheme({ dark: 'nord' }, false)).toBe('github-light');
  expect(getShikiTheme(undefined, true)).toBe('github-dark');
});
