import { isRecord } from '@zentrove/core/json/is-record';
import { hasDoneNothing, isStopped } from './tool-activity.ts';
import type { ActivityItem, ActivityStatus } from './turn.ts';

/** Says what was done in a turn: "Read 3 files, changed 1 · 1 command still runs · 1 error · 1 refused". */
export function describeWork(activities: ActivityItem[]): string {
  const hasWorked = (activity: ActivityItem) =>
    activity.type === 'tool' && activity.status !== 'backgrounded' && !hasDoneNothing(activity);
  const count = (wanted: ActivityStatus) => activities.filter(({ status }) => status === wanted).length;
  const work = joinCounts(countWork(activities.filter(hasWorked)));
  const stopped = activities.filter(isStopped).length;
  const errors = count('error') - stopped;
  const parts = [
    work.charAt(0).toUpperCase() + work.slice(1),
    ...countWork(activities.filter(({ status }) => status === 'backgrounded')).map(describeRunning),
    errors > 0 && `${errors} error${errors > 1 ? 's' : ''}`,
    stopped > 0 && `${stopped} stopped`,
    count('refused') > 0 && `${count('refused')} refused`,
    count('blocked') > 0 && `${count('blocked')} blocked in Explore`,
  ];
  return parts.filter(Boolean).join(' · ') || 'Steps Completed';
}

interface WorkCount {
  verb: string;
  count: number;
  nouns: readonly [one: string, several: string];
}

const FILES = ['file', 'files'] as const;

const KINDS: (Omit<WorkCount, 'count'> & { tools: string[] })[] = [
  { verb: 'read', nouns: FILES, tools: ['Read'] },
  { verb: 'changed', nouns: FILES, tools: ['Edit', 'Write', 'NotebookEdit'] },
  { verb: 'ran', nouns: ['command', 'commands'], tools: ['Bash'] },
  { verb: 'made', nouns: ['search', 'searches'], tools: ['Grep', 'Glob', 'WebSearch'] },
  { verb: 'opened', nouns: ['page', 'pages'], tools: ['WebFetch'] },
  { verb: 'asked', nouns: ['sub-agent', 'sub-agents'], tools: ['Task'] },
];

function countWork(steps: ActivityItem[]): WorkCount[] {
  const counts = KINDS.map(({ tools, ...kind }) => {
    const ofKind = steps.filter(({ toolName = '' }) => tools.includes(toolName));
    // A file that is read in parts is one file.
    const things = kind.nouns === FILES ? new Set(ofKind.flatMap(listFiles)) : new Set(ofKind);
    return { ...kind, count: things.size };
  });
  const sources = steps.flatMap(({ toolDisplayMeta: meta }) =>
    meta?.category === 'source' ? [meta.displayName] : [],
  );
  counts.push({ verb: 'used', nouns: ['source', 'sources'], count: new Set(sources).size });
  return counts.filter(({ count }) => count > 0);
}

function describeRunning({ count, nouns: [one, several] }: WorkCount): string {
  return count === 1 ? `1 ${one} still runs` : `${count} ${several} still run`;
}

function listFiles({ id, toolInput = {} }: ActivityItem): unknown[] {
  const { file_path, notebook_path, changes } = toolInput;
  if (Array.isArray(changes)) return changes.filter(isRecord).map(({ path }) => path);
  return [file_path ?? notebook_path ?? id];
}

/** What is said of files twice in a row names them once. */
function joinCounts(counts: WorkCount[]): string {
  return counts
    .map(({ verb, count, nouns }, index) => {
      if (nouns === counts[index - 1]?.nouns) return `${verb} ${count}`;
      return `${verb} ${count} ${nouns[count === 1 ? 0 : 1]}`;
    })
    .join(', ');
}
