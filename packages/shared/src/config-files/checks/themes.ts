import { readFileSync } from 'node:fs';
import { ALL_COLOR_KEYS, COLOR_KEYS } from '@zentrove/core/themes/theme';
import { z } from 'zod';
import { safeJsonParse } from '../../files/files.ts';
import { validateJson } from './file-checks.ts';
import type { ValidationResult } from './validation-result.ts';

const CSSColorSchema = z.string().min(1);

const PresetThemeSchema = z
  .object({
    name: z.string().min(1, 'Theme name is required'),
    description: z.string().optional(),
    author: z.string().optional(),
    license: z.string().optional(),
    source: z.string().optional(),
    supportedModes: z.array(z.enum(['light', 'dark'])).optional(),
    ...Object.fromEntries(ALL_COLOR_KEYS.map((key) => [key, CSSColorSchema.optional()])),
    mode: z.enum(['solid', 'scenic']).optional(),
    backgroundImage: z.string().optional(),
    dark: z.record(z.string(), z.unknown()).optional(),
    shikiTheme: z.object({ light: z.string().optional(), dark: z.string().optional() }).optional(),
  })
  .refine(
    (theme) => COLOR_KEYS.some((key) => key in theme),
    'Theme must have at least one color property (background, foreground, accent, info, success, or destructive)',
  );

export function validateThemeContent(text: string): ValidationResult {
  return validateJson(() => safeJsonParse(text), 'theme.json', PresetThemeSchema);
}

export function isValidThemeFile(path: string): boolean {
  try {
    return validateThemeContent(readFileSync(path, 'utf8')).valid;
  } catch {
    return false;
  }
}
