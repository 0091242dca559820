import { expect, test } from 'vitest';
import type { SessionEvent } from '#contract';
import { applyBackgroundTaskEvent, type BackgroundTask } from './background-tasks.ts';

const event = { sessionId: 's', toolUseId: 'call' };
const result = (text: string): SessionEvent => ({
  ...event,
  type: 'tool_result',
  toolName: 'Task',
  result: text,
});
const started: SessionEvent = { ...event, type: 'task_backgrounded', taskId: 'task', intent: 'Look around' };
const task: Partial<BackgroundTask> = {
  id: 'task',
  type: 'agent',
  toolUseId: 'call',
  elapsedSeconds: 0,
  intent: 'Look around',
};

test.each<{ name: string; events: SessionEvent[]; tasks: Partial<BackgroundTask>[] }>([
  {
    name: 'a tool call has one task, the first that was told',
    events: [
      { ...event, type: 'task_backgrounded', taskId: 'other' },
      { ...event, type: 'shell_backgrounded', shellId: 'shell' },
    ],
    tasks: [task],
  },
  {
    name: 'the results by which a tool call says that it goes on leave its task',
    events: [result('agentId: a1-b2'), result('shell_id:42'), result('{"backgroundTaskId": "b_7"}')],
    tasks: [task],
  },
  { name: 'any other result ends the task', events: [result('AgentId: a1')], tasks: [] },
  { name: 'an empty result ends the task', events: [result('')], tasks: [] },
  {
    name: 'a task outlives its turn',
    events: [
      { type: 'complete', sessionId: 's' },
      { type: 'interrupted', sessionId: 's' },
      { type: 'error', sessionId: 's', error: 'Broken' },
    ],
    tasks: [task],
  },
  {
    name: 'progress belongs to the tool call, the end of a shell to the shell',
    events: [
      { ...event, type: 'shell_backgrounded', toolUseId: 'second', shellId: 'shell' },
      { ...event, type: 'task_progress', elapsedSeconds: 12 },
      { ...event, type: 'task_progress', toolUseId: 'unknown', elapsedSeconds: 99 },
      { type: 'shell_killed', sessionId: 's', shellId: 'shell' },
    ],
    tasks: [{ ...task, elapsedSeconds: 12 }],
  },
])('$name', ({ events, tasks }) => {
  const left = [started, ...events].reduce(applyBackgroundTaskEvent, []);
  expect(left).toEqual(tasks.map((expected) => ({ ...expected, startTime: expect.any(Number) })));
});
