import { expect, test } from 'vitest';
import { z } from 'zod';
import { EntityColorSchema } from './entity-color-schema.ts';

const schema = z.object({ color: EntityColorSchema.optional() });

test.each<[color: unknown, faults: string[]]>([
  [undefined, []],
  ['foreground/50', []],
  [{ light: '#EF4444', dark: '#F87171', note: 1 }, []],
  [
    'purple',
    [
      'Invalid color "purple". System colors: accent, info, success, destructive, foreground (with optional /opacity 0-100). Examples: "accent", "foreground/50". For custom hex colors use an object: { "light": "#RRGGBB" }. See statuses.md for full color format reference.',
    ],
  ],
  [
    { dark: '#F00' },
    [
      'Custom color object requires a "light" field with a valid CSS color. Example: { "light": "#EF4444", "dark": "#F87171" }. Supported formats: #RGB, #RRGGBB, #RRGGBBAA, oklch(...), rgb(...), hsl(...).',
    ],
  ],
  [
    { light: 'red', dark: 5 },
    [
      'Invalid "light" color "red". Supported CSS formats: #RGB, #RRGGBB, #RRGGBBAA, oklch(L C H), rgb(r, g, b), hsl(h, s%, l%). Example: "#EF4444" or "oklch(0.7 0.15 20)".',
      'Invalid "dark" color "5". Must be a valid CSS color (same formats as "light"). Omit "dark" entirely to auto-derive from light (+30% brightness).',
    ],
  ],
  ...[null, []].map((color): [unknown, string[]] => [
    color,
    [
      'Invalid color value (got object). Must be a system color string ("accent", "foreground/50") or a custom color object ({ "light": "#hex", "dark?": "#hex" }). See statuses.md for full color format reference.',
    ],
  ]),
])('the colour %j has these faults', (color, faults) => {
  const issues = schema.safeParse({ color }).error?.issues ?? [];
  expect(issues.map(({ message }) => message)).toEqual(faults);
});
