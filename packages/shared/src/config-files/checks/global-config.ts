import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isValidProviderAuthCombination } from '@zentrove/core/models/llm-connection';
import { z } from 'zod';
import { readJsonFileSync } from '../../files/files.ts';
import { CONFIG_DIR } from '../../paths/config-folder.ts';
import { findingsIn, validateJson } from './file-checks.ts';
import { resultOf, type ValidationIssue, type ValidationResult } from './validation-result.ts';

const WorkspaceSchema = z.object({
  id: z.string().min(1),
  name: z.string().min(1),
  slug: z.string().optional(),
  createdAt: z.int().positive(),
  sessionId: z.string().optional(),
  iconUrl: z.string().optional(),
});

const ModelSchema = z.union(
  [z.string(), z.object({ id: z.string() })],
  'Invalid input: expected a text, or an object with a text "id"',
);

/** A setting that was taken from a connection is stored as null. */
const LlmConnectionSchema = z.object({
  slug: z.string().min(1),
  name: z.string().min(1),
  providerType: z.enum(['anthropic', 'anthropic_compat']),
  authType: z.enum(['api_key', 'api_key_with_endpoint', 'oauth', 'bearer_token', 'environment', 'none']),
  baseUrl: z.string().nullish(),
  models: z.array(ModelSchema).nullish(),
  defaultModel: z.string().nullish(),
  createdAt: z.number(),
});

const StoredConfigSchema = z.object({
  workspaces: z.array(WorkspaceSchema),
  activeWorkspaceId: z.string().nullable(),
  activeSessionId: z.string().nullable(),
  llmConnections: z.array(LlmConnectionSchema).optional(),
  defaultLlmConnection: z.string().optional(),
});

const UserPreferencesSchema = z.object({
  name: z.string().optional(),
  timezone: z.string().optional(),
  location: z
    .object({ city: z.string().optional(), region: z.string().optional(), country: z.string().optional() })
    .optional(),
  language: z.string().optional(),
  notes: z.string().optional(),
  updatedAt: z.int().min(0).optional(),
});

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

type UserPreferences = z.infer<typeof UserPreferencesSchema>;

function* findPreferencesIssues({ name, timezone }: UserPreferences): Generator<ValidationIssue> {
  const { warning } = findingsIn(PREFERENCES_FILE);
  if (!name) {
    yield warning('name', 'User name is not set', 'Setting a name helps personalize agent responses');
  }
  if (!timezone) {
    yield warning('timezone', 'Timezone is not set', 'Setting timezone helps with date/time formatting');
  }
}
