import { slugFromName } from '@zentrove/core/ids/entity-id';
import { invalidResult, type ValidationResult, validResult } from './validation-result.ts';

export const SLUG_REGEX = /^[a-z0-9](?:[a-z0-9-]*[a-z0-9])?$/;

export function validateSlug(slug: string): ValidationResult {
  if (SLUG_REGEX.test(slug)) return validResult();
  const suggested = slugFromName(slug) || 'valid-slug-name';
  return invalidResult(
    'slug',
    'Slug must be lowercase alphanumeric with hyphens',
    `Suggested: '${suggested}'`,
  );
}
