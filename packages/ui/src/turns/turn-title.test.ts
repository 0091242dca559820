import { expect, test } from 'vitest';
import { createActivity } from './testing/activity.ts';
import { deriveTurnTitle } from './turn-title.ts';

const spoken = createActivity({ type: 'intermediate', content: 'Let me **see**' });
const read = createActivity({ toolName: 'Read', toolInput: { file_path: '/a/notes.md' } });
const list = createActivity({ toolName: 'Bash', toolInput: { command: 'ls', description: 'List files' } });
const search = createActivity({ toolName: 'Grep', toolInput: { pattern: 'date', path: 'src' } });
const task = createActivity({
  toolName: 'Task',
  toolUseId: 'task',
  toolInput: { description: 'Find uses' },
  status: 'running',
});
const ofTask = createActivity({ toolName: 'Bash', toolUseId: 'of-task', parentId: 'task', intent: 'Search' });
const compacting = createActivity({ type: 'status', status: 'running', content: 'Compacting...' });

test.each([
  { title: 'Starting...', activities: [] },
  { title: 'Let me see', activities: [spoken] },
  { title: 'Read notes.md', activities: [list, read, spoken] },
  { title: 'List files', activities: [read, list] },
  { title: 'Grep date src', activities: [read, search] },
  { title: 'Count them', activities: [read, { ...list, intent: 'Count them' }] },
  { title: 'Find uses', activities: [read, task, ofTask] },
  { title: 'Search', activities: [read, task, ofTask], waitingCallId: 'of-task' },
  { title: 'Compacting...', activities: [read, compacting] },
])('a turn in progress is about its newest step: $title', ({ title, activities, waitingCallId }) => {
  expect(deriveTurnTitle(activities, false, waitingCallId)).toBe(title);
});
