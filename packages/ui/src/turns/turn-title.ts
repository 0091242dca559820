import { formatToolName } from './tool-names.ts';
import type { ActivityItem } from './turn.ts';

const MAX_NAMES = 3;

/** Says in one line what a turn does or did. */
export function deriveTurnTitle(
  activities: ActivityItem[],
  intent: string | undefined,
  isStreaming: boolean,
  hasResponse: boolean,
  isComplete: boolean,
): string {
  const ownIntent = intent || activities.find((activity) => activity.intent)?.intent;
  if (ownIntent) return ownIntent;
  if (isStreaming && hasResponse) return 'Responding...';

  const running = activities.filter(({ status }) => status === 'running');
  const runningTask = describeTask(running);
  if (runningTask) return runningTask;
  if (isStreaming && !isComplete) {
    const spoken = activities.findLast(({ type, content }) => type === 'intermediate' && content)?.content;
    if (spoken) return spoken;
  }
  const names = running.flatMap(({ toolName }) => (toolName ? [formatToolName(toolName)] : []));
  if (names.length > 0) return `${names.slice(0, MAX_NAMES).join(', ')}...`;

  const task = describeTask(activities);
  if (task) return task + countErrors(activities);
  if (isComplete || (!isStreaming && activities.length > 0)) {
    return `Steps Completed${countErrors(activities)}`;
  }
  return 'Starting...';
}

function describeTask(activities: ActivityItem[]): string {
  const description = activities.find(({ toolName }) => toolName === 'Task')?.toolInput?.description;
  return typeof description === 'string' ? description : '';
}

function countErrors(activities: ActivityItem[]): string {
  const count = activities.filter(({ status }) => status === 'error').length;
  return count === 0 ? '' : ` · ${count} error${count > 1 ? 's' : ''}`;
}
