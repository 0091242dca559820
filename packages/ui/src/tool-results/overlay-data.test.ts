import { expect, test } from 'vitest';
import { createActivity } from '../turns/testing/activity.ts';
import { extractOverlayData } from './overlay-data.ts';

const read = { toolName: 'Read', toolInput: { file_path: '/a.ts', _command: 'cat /a.ts' } };
const bash = { toolName: 'Bash', toolInput: { command: 'make' }, displayName: 'Build' };
const grep = { toolName: 'Grep', toolInput: { pattern: 'a b', output_mode: 'content' } };
const glob = { toolName: 'Glob', toolInput: { pattern: '*.ts', path: 'src' } };
const other = { toolName: 'mcp__x__y', displayName: 'List' };
const code = { type: 'code', mode: 'read', filePath: '/a.ts', command: 'cat /a.ts' };
const terminal = { type: 'terminal', toolType: 'bash', command: 'make', description: 'Build' };
const search = { type: 'terminal', toolType: 'grep', command: 'grep "a b" . --content' };
const find = { type: 'terminal', toolType: 'glob', command: 'glob "*.ts" in src' };

test.each([
  {
    name: 'a read record',
    activity: { ...read, content: { file: { content: 'x', startLine: 10, numLines: 5, totalLines: 200 } } },
    data: { ...code, content: 'x', startLine: 10, numLines: 5, totalLines: 200 },
  },
  { name: 'read text', activity: { ...read, content: 'x' }, data: { ...code, content: 'x' } },
  {
    name: 'read lines with their numbers',
    activity: { ...read, content: '9\t[\n10\t\tx\n11\t' },
    data: { ...code, content: '[\n\tx\n', startLine: 9 },
  },
  {
    name: 'a JSON file that has a file of its own',
    activity: { ...read, content: '{"file":"x"}' },
    data: { ...code, content: '{"file":"x"}' },
  },
  {
    name: 'a read without a path',
    activity: { toolName: 'read', content: 'x' },
    data: { type: 'code', mode: 'read', filePath: 'file', content: 'x' },
  },
  {
    name: 'written code',
    activity: {
      toolName: 'Write',
      toolInput: { file_path: 'a.mdx', content: 'x' },
      content: 'ok',
      error: 'Full',
    },
    data: { type: 'code', mode: 'write', filePath: 'a.mdx', content: 'x', error: 'Full' },
  },
  {
    name: 'a written document',
    activity: { toolName: 'Write', toolInput: { file_path: 'notes.MD' }, content: '# Notes' },
    data: { type: 'document', filePath: 'notes.MD', content: '# Notes', toolName: 'Write' },
  },
  {
    name: 'a stopped command',
    activity: { ...bash, content: { stdout: 'a', stderr: 'b', interrupted: true, exitCode: 0 } },
    data: { ...terminal, output: 'a\nb', exitCode: 130 },
  },
  {
    name: 'a command without an exit code',
    activity: { ...bash, content: { stdout: 'a' } },
    data: { ...terminal, output: 'a' },
  },
  {
    name: 'a command in plain text',
    activity: { ...bash, content: 'Failed\nExit code: 2' },
    data: { ...terminal, output: 'Failed\nExit code: 2', exitCode: 2 },
  },
  {
    name: 'a failed command',
    activity: { ...bash, content: 'Exit code 2\nNo rule' },
    data: { ...terminal, output: 'Exit code 2\nNo rule', exitCode: 2 },
  },
  {
    name: 'a command that prints JSON',
    activity: { ...bash, content: '{"says":"Exit code: 2"}' },
    data: { ...terminal, output: '{"says":"Exit code: 2"}' },
  },
  {
    name: 'found lines',
    activity: { ...grep, content: { content: '', numFiles: 3 } },
    data: { ...search, output: '', description: 'Search for "a b" (3 files, 0 lines)' },
  },
  {
    name: 'found files',
    activity: { ...grep, content: { filenames: ['a', 'b'] } },
    data: { ...search, output: 'a\nb', description: 'Search for "a b" (2 files)' },
  },
  {
    name: 'search text',
    activity: { ...grep, content: '12' },
    data: { ...search, output: '12', description: 'Search for "a b"' },
  },
  {
    name: 'some of the files',
    activity: { ...glob, content: { filenames: ['a', 'b', 'c'], numFiles: 0, truncated: true } },
    data: { ...find, output: 'a\nb\nc', description: 'Find files matching "*.ts" (3 files (truncated))' },
  },
  {
    name: 'a list of files',
    activity: { ...glob, content: ['a', 'b'] },
    data: { ...find, output: 'a\nb', description: 'Find files matching "*.ts" (2 matches)' },
  },
  {
    name: 'JSON',
    activity: { ...other, content: ' {"a":1}\n' },
    data: { type: 'json', data: { a: 1 }, rawContent: '{"a":1}', title: 'List' },
  },
  {
    name: 'the report of a sub-agent',
    activity: {
      toolName: 'Task',
      content: [
        { type: 'text', text: '# Found' },
        { type: 'text', text: 'It' },
      ],
    },
    data: { type: 'generic', content: '# Found\n\nIt', title: 'Task' },
  },
  {
    name: 'no JSON',
    activity: { ...other, content: '[a] b' },
    data: { type: 'generic', content: '[a] b', title: 'List' },
  },
  {
    name: 'only an input',
    activity: { toolName: 'Wait', toolInput: { seconds: 1 } },
    data: { type: 'generic', content: '{\n  "seconds": 1\n}', title: 'Wait' },
  },
  { name: 'nothing', activity: {}, data: { type: 'generic', content: '', title: 'Activity' } },
])('$name', ({ activity: { content, ...fields }, data }) => {
  const text = typeof content === 'object' ? JSON.stringify(content) : content;
  expect(extractOverlayData(createActivity({ ...fields, content: text }))).toEqual(data);
});

test('no step has no preview', () => {
  expect(extractOverlayData()).toBeUndefined();
});
