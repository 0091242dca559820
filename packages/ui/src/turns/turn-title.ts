import { describeWork } from './finished-work.ts';
import { getToolDisplayName } from './tool-names.ts';
import { findFileName, stripMarkdownInline, summarizeToolInput } from './tool-summary.ts';
import type { ActivityItem } from './turn.ts';

/**
 * Says in one line what a turn is about just now, and of one that has ended, what was done in it.
 *
 * @param waitingCallId the `toolUseId` of the call that waits for the user's word
 */
export function deriveTurnTitle(
  activities: ActivityItem[],
  isComplete: boolean,
  waitingCallId?: string,
): string {
  if (isComplete) return describeWork(activities);
  const isWaiting = ({ toolUseId }: ActivityItem) => toolUseId !== undefined && toolUseId === waitingCallId;
  // A sub-agent is about one thing, whatever it does for it.
  const isOwnStep = ({ type, parentId }: ActivityItem) => type !== 'intermediate' && !parentId;
  const step = activities.find(isWaiting) ?? activities.findLast(isOwnStep) ?? activities.at(-1);
  return (step && describePurpose(step)) || 'Starting...';
}

function describePurpose(step: ActivityItem): string {
  const { type, content = '', intent, toolName, toolInput } = step;
  if (type !== 'tool') return stripMarkdownInline(content);
  const description = toolInput?.description;
  if (intent) return intent;
  if (typeof description === 'string' && description) return description;
  const subject = findFileName(toolInput) ?? summarizeToolInput(toolInput, toolName);
  return `${getToolDisplayName(step).name} ${subject}`.trim();
}
