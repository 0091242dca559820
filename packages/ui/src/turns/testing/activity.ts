import type { ActivityItem } from '../turn.ts';

/** A finished tool call, or whatever the fields make of it. */
export function createActivity(fields: Partial<ActivityItem> = {}): ActivityItem {
  return { id: 'step', type: 'tool', status: 'completed', timestamp: 0, depth: 0, ...fields };
}
