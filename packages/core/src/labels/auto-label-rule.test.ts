import { expect, test } from 'vitest';
import { validateAutoLabelRule } from './auto-label-rule.ts';

test.each([
  ['(?:ENG)-(\\d+)', undefined, '', ''],
  ['([A-Z]+)', 'i', '', ''],
  ['ENG-\\d+', undefined, '', 'no capture groups'],
  ['(?:ENG)-\\d+', 'g', '', 'no capture groups'],
  ['(\\d+', undefined, 'Invalid regex pattern: Invalid regular expression', ''],
  ['(\\d+)', 'q', 'Invalid regex pattern: Invalid flags', ''],
  ['(a+)+', undefined, 'nested quantifiers', ''],
  ['(a+){2,}', undefined, 'nested quantifiers', ''],
])('%s with the flags %s', (pattern, flags, error, warning) => {
  const result = validateAutoLabelRule(pattern, flags);
  expect(result.valid).toBe(error === '');
  expect(result.errors).toEqual(error ? [expect.stringContaining(error)] : []);
  expect(result.warnings).toEqual(warning ? [expect.stringContaining(warning)] : []);
});
