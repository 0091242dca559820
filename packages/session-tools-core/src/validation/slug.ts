import { slugFromName } from '@zentrove/core/ids/entity-id';
import { SLUG_REGEX } from '@zentrove/core/ids/slug';
import { invalidResult, type ValidationResult, validResult } from './validation-result.ts';

export function validateSlug(slug: string): ValidationResult {
  if (SLUG_REGEX.test(slug)) return validResult();
  const suggested = slugFromName(slug) || 'valid-slug-name';
  return invalidResult(
    'slug',
    'Slug must be lowercase alphanumeric with hyphens',
    `Suggested: '${suggested}'`,
  );
}
