import { expect, test } from 'vitest';
import { approvalKeyOf, describeToolCall } from './tool-call-description.ts';

test('a question shows what will run and what will be written', () => {
  expect(describeToolCall('Bash', { command: 'ls \u202eelif', description: 'Look around' })).toEqual({
    toolName: 'Bash',
    command: 'ls \\u202eelif',
    description: 'Execute: ls \\u202eelif',
    type: 'bash',
  });
  const edit = { file_path: '/notes/a.md', old_string: 'one\ntwo', new_string: '', replace_all: false };
  expect(describeToolCall('Edit', edit)).toEqual({
    toolName: 'Edit',
    command: '/notes/a.md',
    description: 'Edit: /notes/a.md',
    type: 'file_write',
    details: [
      { label: 'Text to replace', text: 'one\ntwo' },
      { label: 'New text', text: '(nothing)' },
    ],
  });
  expect(describeToolCall('mcp__mail__send', { to: 'ada\u200b' }).command).toBe('{\n  "to": "ada\\u200b"\n}');
});

test.each([
  ['Bash', { command: 'ls' }, { command: 'ls', description: 'Again' }, true],
  ['Bash', { command: 'ls' }, { command: 'ls ' }, false],
  ['Write', { file_path: '/a', content: 'one' }, { file_path: '/a', content: 'two' }, true],
  ['Write', { file_path: '/a', content: 'one' }, { file_path: '/b', content: 'one' }, false],
  ['mcp__mail__send', { to: 'ada' }, { to: 'bob' }, false],
])('"Always Allow" for %s %j and %j', (toolName, shown, later, isAllowed) => {
  expect(approvalKeyOf(toolName, shown) === approvalKeyOf(toolName, later)).toBe(isAllowed);
});
