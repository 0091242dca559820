import { expect, test } from 'vitest';
import { createActivity } from './testing/activity.ts';
import { deriveTurnTitle } from './turn-title.ts';

const task = createActivity({ toolName: 'Task', toolInput: { description: 'Find uses' } });
const runningTask = { ...task, status: 'running' as const };
const running = ['Read', 'mcp__tracker__list', 'Grep', 'Glob'].map((toolName) =>
  createActivity({ toolName, status: 'running' }),
);
const failed = createActivity({ toolName: 'Read', status: 'error' });
const spoken = createActivity({ type: 'intermediate', content: 'Let me see' });

test.each([
  { title: 'Own', intent: 'Own', activities: [runningTask] },
  { title: 'Of a step', activities: [failed, createActivity({ intent: 'Of a step' })] },
  { title: 'Responding...', activities: [runningTask], isStreaming: true, hasResponse: true },
  { title: 'Find uses', activities: [spoken, runningTask], isStreaming: true },
  { title: 'Let me see', activities: [spoken, ...running], isStreaming: true },
  { title: 'Read, list, Grep...', activities: running, isStreaming: true },
  { title: 'Find uses · 1 error', activities: [task, failed], isComplete: true },
  { title: 'Steps Completed · 2 errors', activities: [failed, failed], isComplete: true },
  { title: 'Steps Completed', activities: [spoken] },
  { title: 'Starting...', activities: [] },
])(
  '$title',
  ({ title, intent, activities, isStreaming = false, hasResponse = false, isComplete = false }) => {
    expect(deriveTurnTitle(activities, intent, isStreaming, hasResponse, isComplete)).toBe(title);
  },
);
