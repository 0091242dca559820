import type { FileDiffMetadata } from '@pierre/diffs';
import { followCommon } from '@zentrove/core/text/compare-lists';
import { endLastLines } from './end-last-lines.ts';
import { readUnifiedPatch } from './unified-patch.ts';

// Counts without the diff renderer, for rows that are there before anybody opens a diff.

export interface DiffStats {
  additions: number;
  deletions: number;
}

/** Counts what a comparison of two texts, line by line, adds and takes away. */
export function countLineDiff(before: string, after: string): DiffStats {
  const [oldText, newText] = endLastLines(before, after);
  const oldLines = splitLines(oldText);
  const newLines = splitLines(newText);
  while (oldLines.length > 0 && newLines.length > 0 && oldLines.at(-1) === newLines.at(-1)) {
    oldLines.pop();
    newLines.pop();
  }
  const start = oldLines.findIndex((line, index) => line !== newLines[index]);
  const common = start === -1 ? oldLines.length : start;
  const kept = countCommonLines(oldLines.slice(common), newLines.slice(common)) + common;
  return { additions: newLines.length - kept, deletions: oldLines.length - kept };
}

const HUNK = /^@@ -\d+(?:,(\d+))? \+\d+(?:,(\d+))? @@/;

/** Counts the changes of the first file in a unified diff. */
export function countUnifiedDiff(text: string, filePath = 'file'): DiffStats | undefined {
  const patch = readUnifiedPatch(text, filePath);
  if (patch === undefined) return undefined;
  const counts: DiffStats = { additions: 0, deletions: 0 };
  let oldLines = 0;
  let newLines = 0;
  let hasBegun = false;
  for (const line of patch.split('\n')) {
    if (line.startsWith('\\')) continue;
    if (oldLines + newLines === 0) {
      const [hunk, oldCount = '1', newCount = '1'] = HUNK.exec(line) ?? [];
      // Another file follows.
      if (hasBegun && !hunk) break;
      if (!hunk) continue;
      hasBegun = true;
      oldLines = Number(oldCount);
      newLines = Number(newCount);
      continue;
    }
    if (line.startsWith('+')) counts.additions++;
    else oldLines--;
    if (line.startsWith('-')) counts.deletions++;
    else newLines--;
  }
  return counts;
}

export function countFileDiff({ hunks }: Pick<FileDiffMetadata, 'hunks'>): DiffStats {
  const sum = (count: (hunk: FileDiffMetadata['hunks'][number]) => number) =>
    hunks.reduce((total, hunk) => total + count(hunk), 0);
  return {
    additions: sum((hunk) => hunk.additionLines),
    deletions: sum((hunk) => hunk.deletionLines),
  };
}

/** Gives lines with their ends. A last one without a line break differs from one with it. */
export function splitLines(text: string): string[] {
  return text.match(/[^\n]*\n|[^\n]+$/g) ?? [];
}

function countCommonLines(oldLines: string[], newLines: string[]): number {
  let rest = (1n << BigInt(oldLines.length)) - 1n;
  for (const bits of followCommon(oldLines, newLines)) rest = bits;
  return oldLines.length - (rest.toString(2).match(/1/g)?.length ?? 0);
}
