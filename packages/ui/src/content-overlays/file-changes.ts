import { countLineDiff, countUnifiedDiff, type DiffStats } from '../viewers/diff-counts.ts';

/** What one step has changed in one file. */
export interface FileChange {
  /** Several changes of one step may share it. */
  id: string;
  filePath: string;
  toolType: 'Edit' | 'Write';
  original: string;
  modified: string;
  /** Stands in place of the two texts. */
  unifiedDiff?: string;
  /** Why the step has changed nothing. */
  error?: string;
  /** It was not allowed, so nothing has gone wrong. */
  isRefused?: boolean;
}

export interface ChangeGroup {
  filePath: string;
  changes: FileChange[];
}

/** Brings the changes of each file together, or leaves each alone. */
export function groupChanges(changes: FileChange[], isByFile: boolean): ChangeGroup[] {
  const groups = new Map<string | FileChange, ChangeGroup>();
  for (const change of changes) {
    const key = isByFile ? change.filePath : change;
    const group = groups.get(key);
    if (group) group.changes.push(change);
    else groups.set(key, { filePath: change.filePath, changes: [change] });
  }
  return [...groups.values()];
}

/** Counts the lines of what has not failed. */
export function countChanges(changes: FileChange[]): DiffStats {
  const sum: DiffStats = { additions: 0, deletions: 0 };
  for (const { filePath, original, modified, unifiedDiff, error } of changes) {
    if (error) continue;
    const counts =
      unifiedDiff === undefined ? countLineDiff(original, modified) : countUnifiedDiff(unifiedDiff, filePath);
    sum.additions += counts?.additions ?? 0;
    sum.deletions += counts?.deletions ?? 0;
  }
  return sum;
}

/** Finds the place of a change by its id, or by that of the step that has made it and others. */
export function findFocus(changes: FileChange[], id?: string): number {
  if (id === undefined) return -1;
  const index = changes.findIndex((change) => change.id === id);
  return index === -1 ? changes.findIndex((change) => change.id.startsWith(`${id}-`)) : index;
}
