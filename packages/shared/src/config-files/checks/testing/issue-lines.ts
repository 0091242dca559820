import type { ValidationResult } from '@zentrove/core/validation/validation-result';

/** Writes each issue as one line, for tests to compare. */
export function issueLines({ errors, warnings }: ValidationResult): string[] {
  return [...errors, ...warnings].map(
    ({ severity, path, message }) => `${severity} at "${path}": ${message}`,
  );
}
