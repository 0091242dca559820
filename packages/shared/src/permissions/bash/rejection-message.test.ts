import type { BashRejectionReason } from '@zentrove/core/permissions/bash-rejection';
import type { BashPattern } from '@zentrove/core/permissions/permission-rules';
import { expect, test } from 'vitest';
import { SAFE_MODE_CONFIG } from '../merged-permissions.ts';
import { analyzePatternMismatch, findRelevantPatterns } from './pattern-mismatch.ts';
import { formatBashRejectionMessage } from './rejection-message.ts';

const git: BashPattern = {
  source: String.raw`^git\s+(status|log)\b`,
  regex: /^git\s+(status|log)\b/,
  comment: 'Git status and log',
};
const long: BashPattern = { source: `^git-${'x'.repeat(96)}`, regex: /^git-x/ };

function explain(command: string, patterns: BashPattern[]): BashRejectionReason {
  const mismatchAnalysis = analyzePatternMismatch(command, patterns);
  const relevantPatterns = findRelevantPatterns(command, patterns);
  return {
    type: 'no_safe_pattern',
    command,
    relevantPatterns,
    ...(mismatchAnalysis && { mismatchAnalysis }),
  };
}

test('a refusal tells how far the command got, and where the rules lie', () => {
  const paths = {
    workspacePath: '/w/permissions.json',
    appDefaultPath: '/a/default.json',
    docsPath: '/d.md',
  };
  const config = { ...SAFE_MODE_CONFIG, permissionPaths: paths };
  expect(formatBashRejectionMessage(explain('git push origin main', [long, git]), config)).toBe(
    `Bash command \`git push origin main\` is not in the read-only allowlist.

Matched: \`git \` (4 chars)
Failed at: \`push\` (position 4)

Pattern: Git status and log

To see what commands are allowed in Explore mode, read:
  • /w/permissions.json
  • /a/default.json

To understand the permission system and how to customize:
  • /d.md

Switch to Ask or Allow All mode (SHIFT+TAB) to run it.`,
  );
});

test('without a common start, the rules that name the command are shown', () => {
  const rule = { source: `(?:a|b) make ${'x'.repeat(87)}`, regex: /x/, comment: 'Builds' };
  const text = formatBashRejectionMessage(explain('make all', [rule]), SAFE_MODE_CONFIG);
  expect(text).toBe(`Bash command \`make all\` is not in the read-only allowlist.

Relevant pattern(s) that might match:
  Pattern: \`${rule.source.slice(0, 77)}...\`
  → Builds

The command must match the pattern exactly from the start.


Switch to Ask or Allow All mode (SHIFT+TAB) to run it.`);
});

test.each([
  ['git -C ../repo status', 'or use: `git status ...`'],
  ['git -C repo status', 'or use: `git repo ...`'],
  ['git -C', 'Run from the target directory or switch to Ask/Execute mode.'],
  ['git stauts', 'Did you mean `git status` instead of `git stauts`?'],
])('%s: %s', (command, suggestion) => {
  expect(analyzePatternMismatch(command, [git])?.suggestion).toContain(suggestion);
});
