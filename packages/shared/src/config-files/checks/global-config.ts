import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isValidProviderAuthCombination } from '@zentrove/core/models/llm-connection';
import { StoredConfigSchema } from '@zentrove/core/settings/stored-config';
import { type UserPreferences, UserPreferencesSchema } from '@zentrove/core/settings/user-preferences';
import {
  resultOf,
  type ValidationIssue,
  type ValidationResult,
} from '@zentrove/core/validation/validation-result';
import type { z } from 'zod';
import { readJsonFileSync } from '../../files/files.ts';
import { CONFIG_DIR } from '../../paths/config-folder.ts';
import { findingsIn, validateJson } from './file-checks.ts';

const CONFIG_FILE = 'config.json';
const PREFERENCES_FILE = 'preferences.json';
const configPath = join(CONFIG_DIR, CONFIG_FILE);
const preferencesPath = join(CONFIG_DIR, PREFERENCES_FILE);

export function validateConfig(): ValidationResult {
  if (!existsSync(configPath)) {
    const { error } = findingsIn(CONFIG_FILE);
    return resultOf([error('', 'Config file does not exist', 'Run setup to create initial configuration')]);
  }
  return validateJson(() => readJsonFileSync(configPath), CONFIG_FILE, StoredConfigSchema, findConfigIssues);
}

export function validatePreferences(): ValidationResult {
  if (!existsSync(preferencesPath)) {
    const { warning } = findingsIn(PREFERENCES_FILE);
    return resultOf([warning('', 'Preferences file does not exist (using defaults)')]);
  }
  const read = () => readJsonFileSync(preferencesPath);
  return validateJson(read, PREFERENCES_FILE, UserPreferencesSchema, findPreferencesIssues);
}

function* findConfigIssues(config: z.infer<typeof StoredConfigSchema>): Generator<ValidationIssue> {
  const { workspaces, activeWorkspaceId, llmConnections, defaultLlmConnection } = config;
  const { error, warning } = findingsIn(CONFIG_FILE);
  if (activeWorkspaceId && workspaces.length > 0 && !workspaces.some(({ id }) => id === activeWorkspaceId)) {
    yield error(
      'activeWorkspaceId',
      `Active workspace ID '${activeWorkspaceId}' does not exist in workspaces array`,
      'Set activeWorkspaceId to an existing workspace ID or null',
    );
  }
  if (!llmConnections) return;

  const slugs = new Set<string>();
  for (const [index, { slug, providerType, authType }] of llmConnections.entries()) {
    const path = `llmConnections[${index}]`;
    if (slugs.has(slug)) {
      yield error(
        `${path}.slug`,
        `Duplicate connection slug '${slug}'`,
        'Each connection must have a unique slug',
      );
    }
    slugs.add(slug);
    if (!isValidProviderAuthCombination(providerType, authType)) {
      yield warning(
        path,
        `Invalid provider/auth combination: providerType='${providerType}' with authType='${authType}'`,
        'Check supported auth types for this provider',
      );
    }
  }
  if (defaultLlmConnection && !slugs.has(defaultLlmConnection)) {
    yield warning(
      'defaultLlmConnection',
      `Default LLM connection '${defaultLlmConnection}' does not exist in llmConnections array`,
      'Set defaultLlmConnection to an existing connection slug',
    );
  }
}

function* findPreferencesIssues({ name, timezone }: UserPreferences): Generator<ValidationIssue> {
  const { warning } = findingsIn(PREFERENCES_FILE);
  if (!name) {
    yield warning('name', 'User name is not set', 'Setting a name helps personalize agent responses');
  }
  if (!timezone) {
    yield warning('timezone', 'Timezone is not set', 'Setting timezone helps with date/time formatting');
  }
}
