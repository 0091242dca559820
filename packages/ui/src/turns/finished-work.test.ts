import { expect, test } from 'vitest';
import { describeWork } from './finished-work.ts';
import { createActivity } from './testing/activity.ts';
import type { ActivityItem } from './turn.ts';

const read = (path: string) => createActivity({ toolName: 'Read', toolInput: { file_path: path } });
const edit = createActivity({ toolName: 'Edit', toolInput: { file_path: 'a' } });
const call = (toolName: string, fields: Partial<ActivityItem> = {}) =>
  createActivity({ toolName, ...fields });
const failed = call('Read', { status: 'error', error: 'Gone' });
const tracker = call('mcp__tracker__find', {
  toolDisplayMeta: { displayName: 'Tracker', category: 'source' },
});

test.each([
  {
    title: 'Read 3 files, changed 1 · 1 error · 1 refused',
    activities: [
      read('a'),
      read('a'),
      read('b'),
      read('c'),
      edit,
      failed,
      call('Bash', { status: 'refused' }),
    ],
  },
  { title: 'Changed 1 file, ran 2 commands', activities: [edit, edit, call('Bash'), call('Bash')] },
  {
    title: 'Made 2 searches, asked 1 sub-agent, used 1 source',
    activities: [call('Grep'), call('Glob'), call('Task'), tracker, tracker],
  },
  {
    title: 'Ran 1 command · 1 command still runs · 2 sub-agents still run',
    activities: [
      call('Bash'),
      ...['Bash', 'Task', 'Task'].map((name) => call(name, { status: 'backgrounded' })),
    ],
  },
  { title: '2 errors', activities: [failed, failed] },
  { title: 'Ran 1 command · 1 stopped', activities: [call('Bash'), { ...failed, error: 'Interrupted' }] },
  {
    title: 'Read 1 file · 1 blocked in Explore',
    activities: [read('a'), call('Edit', { status: 'blocked', toolInput: { file_path: 'a' } })],
  },
  { title: 'Steps Completed', activities: [createActivity({ type: 'intermediate' }), call('TodoWrite')] },
])('$title', ({ title, activities }) => {
  expect(describeWork(activities)).toBe(title);
});
