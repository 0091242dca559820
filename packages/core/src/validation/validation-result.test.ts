import { expect, test } from 'vitest';
import { formatValidationResult, resultOf, type ValidationIssue } from './validation-result.ts';

const dangling: ValidationIssue = {
  file: 'config.json',
  path: 'activeWorkspaceId',
  message: 'It is gone',
  severity: 'error',
  suggestion: 'Choose another',
};
const unnamed: ValidationIssue = {
  file: 'preferences.json',
  path: '',
  message: 'It is missing',
  severity: 'warning',
};

test('a result reads as Markdown', () => {
  expect(formatValidationResult(resultOf([]))).toBe('All configuration files are valid.');
  expect(formatValidationResult(resultOf([unnamed]))).toBe(
    'Configuration is valid with warnings:\n\n**Warnings:**\n- `preferences.json` at ``: It is missing',
  );
  expect(formatValidationResult(resultOf([unnamed, dangling])).split('\n')).toEqual([
    'Configuration has errors:',
    '',
    '**Errors:**',
    '- `config.json` at `activeWorkspaceId`: It is gone',
    '  → Choose another',
    '',
    '**Warnings:**',
    '- `preferences.json` at ``: It is missing',
  ]);
});
