import { expect, test } from 'vitest';
import { judge } from './test-run.mjs';

test.each([
  ['a test that passes', ['a/x: one'], ['a/x: one', 'a/x: two'], [], []],
  ['a test that fails again', ['a/x: one'], ['a/x: two'], ['a/x: one'], ['a/x: one']],
  ['a test that does not run again', ['a/x: one'], ['a/x: two'], [], ['a/x: one']],
  ['a test that fails only now, and has passed before', ['a/x: one'], ['a/x: one'], ['a/x: before'], []],
  ['one of two tests of the same name', ['a/x: before'], ['a/x: before'], ['a/x: before'], ['a/x: before']],
  ['a file that comes to its end', ['a/x'], ['a/x: one'], [], []],
  ['a file that hangs again', ['a/x'], [], ['a/x'], ['a/x']],
  ['a file that now tells what fails', ['a/x'], ['a/x: one'], ['a/x: two'], ['a/x: two']],
  ['a fault outside of all files that does not return', ['all tests'], ['a/x: before'], [], []],
  ['one that does', ['all tests'], ['a/x: before'], ['all tests'], ['all tests']],
])('on the second try: %s', (_, failed, passedNow, failedNow, left) => {
  const first = { passed: ['a/x: before'], failed };
  const outcome = judge(first, { passed: passedNow, failed: failedNow });
  expect(outcome.failed).toEqual(left);
  expect(outcome.passed).toEqual([...new Set(['a/x: before', ...passedNow])]);
});
