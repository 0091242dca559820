import { PresetThemeSchema } from '@zentrove/core/themes/theme-schema';
import type { ValidationResult } from '@zentrove/core/validation/validation-result';
import { safeJsonParse } from '../../files/files.ts';
import { validateJson } from './file-checks.ts';

export function validateThemeContent(text: string): ValidationResult {
  return validateJson(() => safeJsonParse(text), 'theme.json', PresetThemeSchema);
}
