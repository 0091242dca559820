/** One finding in a file, for the agent that has written it. */
export interface ValidationIssue {
  /** The place in the file, which may be empty. */
  path: string;
  message: string;
  /** How to fix it. */
  suggestion?: string;
}

export interface ValidationResult {
  /** Warnings never make a file invalid. */
  valid: boolean;
  errors: ValidationIssue[];
  warnings: ValidationIssue[];
}

export function validResult(): ValidationResult {
  return resultOf([]);
}

export function invalidResult(path: string, message: string, suggestion?: string): ValidationResult {
  return resultOf([{ path, message, ...(suggestion !== undefined && { suggestion }) }]);
}

export function resultOf(errors: ValidationIssue[], warnings: ValidationIssue[] = []): ValidationResult {
  return { valid: errors.length === 0, errors, warnings };
}

export function mergeResults(...results: ValidationResult[]): ValidationResult {
  return resultOf(
    results.flatMap(({ errors }) => errors),
    results.flatMap(({ warnings }) => warnings),
  );
}

export function formatValidationResult({ valid, errors, warnings }: ValidationResult): string {
  const lines = [valid ? '✓ Validation passed' : '✗ Validation failed'];
  if (errors.length > 0) lines.push('', 'Errors:', ...errors.flatMap(describeError));
  if (warnings.length > 0) lines.push('', 'Warnings:', ...warnings.map(describe));
  return lines.join('\n');
}

function describeError(issue: ValidationIssue): string[] {
  return issue.suggestion ? [describe(issue), `    → ${issue.suggestion}`] : [describe(issue)];
}

function describe({ path, message }: ValidationIssue): string {
  return `  - ${path}: ${message}`;
}
