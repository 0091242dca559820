import { PresetThemeSchema } from '@zentrove/core/themes/theme-schema';
import { safeJsonParse } from '../../files/files.ts';
import { validateJson } from './file-checks.ts';
import type { ValidationResult } from './validation-result.ts';

export function validateThemeContent(text: string): ValidationResult {
  return validateJson(() => safeJsonParse(text), 'theme.json', PresetThemeSchema);
}
