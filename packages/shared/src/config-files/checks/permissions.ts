import { existsSync } from 'node:fs';
import { join } from 'node:path';
import {
  PermissionsConfigSchema,
  validatePermissionsConfig,
} from '@zentrove/core/permissions/permissions-file';
import { mergeResults, type ValidationResult } from '@zentrove/core/validation/validation-result';
import { safeJsonParse } from '../../files/files.ts';
import {
  getAppPermissionsDir,
  getSourcePermissionsPath,
  getWorkspacePermissionsPath,
} from '../../permissions/permissions-config.ts';
import { getWorkspaceSourcesPath } from '../../workspaces/workspace-folder.ts';
import { findingsIn, listFolders, validateFile, validateJson } from './file-checks.ts';

export function validatePermissionsContent(text: string, file = 'permissions.json'): ValidationResult {
  const { error } = findingsIn(file);
  return validateJson(
    () => safeJsonParse(text),
    file,
    PermissionsConfigSchema,
    (content) =>
      // Each fault begins with its place.
      validatePermissionsConfig(content).map((fault) => error(fault.slice(0, fault.indexOf(':')), fault)),
  );
}

export function isValidPermissionsFile(path: string): boolean {
  return existsSync(path) && validatePermissionsFile(path, 'permissions.json').valid;
}

export function validatePermissionsFile(path: string, file: string): ValidationResult {
  const missing = findingsIn(file).warning('', 'Permissions file does not exist (using defaults)');
  return validateFile(path, missing, (text) => validatePermissionsContent(text, file));
}

export function validateDefaultPermissions(): ValidationResult {
  return validatePermissionsFile(join(getAppPermissionsDir(), 'default.json'), 'permissions/default.json');
}

export function validateWorkspacePermissions(workspaceRoot: string): ValidationResult {
  return validatePermissionsFile(getWorkspacePermissionsPath(workspaceRoot), 'permissions.json');
}

export function validateSourcePermissions(workspaceRoot: string, slug: string): ValidationResult {
  return validatePermissionsFile(
    getSourcePermissionsPath(workspaceRoot, slug),
    `sources/${slug}/permissions.json`,
  );
}

export function validateAllPermissions(workspaceRoot: string): ValidationResult {
  const sources = getWorkspaceSourcesPath(workspaceRoot);
  return mergeResults([
    validateDefaultPermissions(),
    validateWorkspacePermissions(workspaceRoot),
    ...(existsSync(sources) ? listFolders(sources) : []).map((slug) =>
      validateSourcePermissions(workspaceRoot, slug),
    ),
  ]);
}
