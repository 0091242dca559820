import { normalizeDiffPatch } from '../code/diff-patch.ts';

/** Makes a patch of the change of one file. Gives nothing for a text in which there is no change. */
export function readUnifiedPatch(text: string, filePath: string): string | undefined {
  if (!/^@@\s|^[-+](?!--|\+\+)/m.test(text)) return undefined;
  const hasHeader = text.startsWith('---') || text.startsWith('diff ');
  const patch = hasHeader ? text : `--- a/${filePath}\n+++ b/${filePath}\n${text}`;
  // What follows the last line break is no line.
  return normalizeDiffPatch(patch.replace(/\n$/, ''));
}
