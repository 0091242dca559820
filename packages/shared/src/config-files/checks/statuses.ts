import { join } from 'node:path';
import {
  FIXED_STATUS_IDS,
  STATUS_CONFIG_FILE,
  type WorkspaceStatusConfig,
} from '@zentrove/core/statuses/status-config';
import { WorkspaceStatusConfigSchema } from '@zentrove/core/statuses/status-config-schema';
import type { ValidationIssue, ValidationResult } from '@zentrove/core/validation/validation-result';
import { safeJsonParse } from '../../files/files.ts';
import { findingsIn, validateFile, validateJson } from './file-checks.ts';

const { error, warning } = findingsIn(STATUS_CONFIG_FILE);

export function validateStatusesContent(text: string): ValidationResult {
  return validateJson(() => safeJsonParse(text), STATUS_CONFIG_FILE, WorkspaceStatusConfigSchema, findIssues);
}

export function validateStatuses(workspaceRoot: string): ValidationResult {
  const missing = warning(
    '',
    'Status config does not exist (using defaults)',
    'Statuses will use default configuration. Edit to customize.',
  );
  return validateFile(join(workspaceRoot, STATUS_CONFIG_FILE), missing, validateStatusesContent);
}

function* findIssues({ statuses, defaultStatusId }: WorkspaceStatusConfig): Generator<ValidationIssue> {
  const ids = statuses.map(({ id }) => id);
  for (const id of FIXED_STATUS_IDS) {
    if (ids.includes(id)) continue;
    yield error(
      'statuses',
      `Required fixed status '${id}' is missing`,
      `Add the '${id}' status - it's required for the system to function`,
    );
  }
  for (const id of ids.filter((id, index) => ids.indexOf(id) < index)) {
    yield error(`statuses[id=${id}]`, `Duplicate status ID '${id}'`, 'Each status must have a unique ID');
  }
  if (!ids.includes(defaultStatusId)) {
    yield error(
      'defaultStatusId',
      `Default status '${defaultStatusId}' does not exist in statuses array`,
      'Set defaultStatusId to an existing status ID (typically "todo")',
    );
  }
  for (const { id, isFixed } of statuses) {
    if (isFixed || !FIXED_STATUS_IDS.includes(id)) continue;
    yield warning(
      `statuses[id=${id}].isFixed`,
      `Status '${id}' should have isFixed: true`,
      'This is a required system status and should be marked as fixed',
    );
  }
  if (!statuses.some(({ category }) => category === 'open')) {
    yield error('statuses', 'No status with category "open" - sessions will not appear in inbox');
  }
  if (!statuses.some(({ category }) => category === 'closed')) {
    yield warning('statuses', 'No status with category "closed" - sessions cannot be archived');
  }
}
