import { existsSync } from 'node:fs';
import type {
  BashRejectionReason,
  PatternInfo,
  PatternMismatchAnalysis,
} from '@zentrove/core/permissions/bash-rejection';
import type { MergedPermissionsConfig } from '@zentrove/core/permissions/permission-rules';
import { hintAtOtherModes } from '../mode-hint.ts';

/** Tells the agent why its command was refused, and what it can do instead. */
export function formatBashRejectionMessage(
  reason: BashRejectionReason,
  config: MergedPermissionsConfig,
): string {
  const hint = hintAtOtherModes('run it');
  switch (reason.type) {
    case 'control_char':
      return `Bash command blocked: contains "${reason.char}" character. ${reason.explanation}. ${hint}`;
    case 'dangerous_operator':
      return `Bash command blocked: contains "${reason.operator}" operator. This ${reason.explanation}. Run commands separately. ${hint}`;
    case 'dangerous_substitution':
      return `Bash command blocked: contains ${reason.pattern} syntax. ${reason.explanation}. ${hint}`;
    case 'parse_error':
      return `Bash command blocked: could not parse command safely (${reason.error}). ${hint}`;
    case 'no_safe_pattern': {
      const { command, mismatchAnalysis } = reason;
      const details = mismatchAnalysis
        ? describeMismatch(mismatchAnalysis)
        : describePatterns(reason.relevantPatterns);
      return [
        `Bash command \`${command}\` is not in the read-only allowlist.`,
        ...details,
        formatPermissionGuidance(config),
        '',
        hint,
      ].join('\n');
    }
  }
}

/** Names the files that hold the rules. */
export function formatPermissionGuidance({ permissionPaths }: MergedPermissionsConfig): string {
  if (!permissionPaths) return '';
  const { workspacePath, appDefaultPath } = permissionPaths;
  return [
    '',
    'To see what commands are allowed in Explore mode, read:',
    // Most workspaces have no rules of their own.
    ...[workspacePath, appDefaultPath].filter((path) => existsSync(path)).map((path) => `  • ${path}`),
    '',
    'To understand the permission system and how to customize:',
    `  • ${permissionPaths.docsPath}`,
  ].join('\n');
}

function describeMismatch(analysis: PatternMismatchAnalysis): string[] {
  const { matchedPrefix, failedAtPosition, failedToken, bestMatchPattern, suggestion } = analysis;
  return [
    '',
    ...(matchedPrefix ? [`Matched: \`${matchedPrefix}\` (${failedAtPosition} chars)`] : []),
    ...(failedToken ? [`Failed at: \`${failedToken}\` (position ${failedAtPosition})`] : []),
    ...(suggestion ? ['', suggestion] : []),
    ...(bestMatchPattern.comment ? ['', `Pattern: ${bestMatchPattern.comment}`] : []),
  ];
}

function describePatterns(patterns: PatternInfo[]): string[] {
  if (patterns.length === 0) return [];
  return [
    '',
    'Relevant pattern(s) that might match:',
    ...patterns.flatMap(({ source, comment }) => [
      `  Pattern: \`${source.length > 80 ? `${source.slice(0, 77)}...` : source}\``,
      ...(comment ? [`  → ${comment}`] : []),
    ]),
    '',
    'The command must match the pattern exactly from the start.',
  ];
}
