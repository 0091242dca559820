import { expect, test } from 'vitest';
import { cleanToolErrorText, toolMessageToActivity } from './tool-activity.ts';

test.each([
  { fields: { toolStatus: 'pending' }, status: 'pending' },
  { fields: { toolStatus: 'executing' }, status: 'running' },
  { fields: { toolStatus: 'backgrounded', toolResult: 'Runs with ID: b1' }, status: 'backgrounded' },
  { fields: { toolStatus: 'executing', toolResult: '' }, status: 'completed' },
  { fields: { toolStatus: 'completed' }, status: 'completed' },
  { fields: { toolResult: 'No such file', isError: true }, status: 'error', error: 'No such file' },
  {
    fields: { toolResult: 'User denied permission', isError: true },
    status: 'refused',
    error: 'User denied permission',
  },
  {
    fields: { toolResult: 'Not in Safe Mode', isError: true, errorCode: 'blocked_in_explore' },
    status: 'blocked',
    error: 'Not in Safe Mode',
  },
  {
    fields: { toolResult: 'Too long', isError: true, errorCode: 'response_too_large' },
    status: 'completed',
    error: 'Too long',
  },
] as const)('$fields is $status', ({ fields, status, error }) => {
  const activity = toolMessageToActivity({ id: 'a', role: 'tool', content: '', timestamp: 1, ...fields });
  expect(activity).toMatchObject({ status, error });
});

test.each([
  ['<tool_use_error>[ERROR]  No such file</tool_use_error>\n', 'No such file'],
  ['<Error>\n[error] Bad [ERROR]</Error>', 'Bad [ERROR]'],
  ['An <errors> tag', 'An <errors> tag'],
  ['', ''],
  [undefined, undefined],
])('%j is cleaned to %j', (text, cleaned) => {
  expect(cleanToolErrorText(text)).toBe(cleaned);
});
