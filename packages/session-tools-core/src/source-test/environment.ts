import { isRecord } from '@zentrove/core/json/is-record';
import type { FolderSourceConfig } from '@zentrove/core/sources/source-config';
import type { SessionToolContext } from '../context.ts';
import { toToolSource } from '../tool-source.ts';

/** Gives the variables of a local server. What the user has typed in counts more than the settings. */
export async function getServerEnvironment(
  context: SessionToolContext,
  config: FolderSourceConfig,
): Promise<Record<string, string>> {
  return { ...toTexts(config.mcp?.env), ...(await loadStoredVariables(context, config)) };
}

async function loadStoredVariables(context: SessionToolContext, config: FolderSourceConfig) {
  try {
    const text = await context.credentialManager?.getToken(toToolSource(context, config));
    return toTexts(JSON.parse(text ?? '{}'));
  } catch {
    return {};
  }
}

/** Nobody has checked the settings: a port is often written as a number. */
function toTexts(variables: unknown): Record<string, string> {
  if (!isRecord(variables)) return {};
  return Object.fromEntries(Object.entries(variables).map(([name, value]) => [name, String(value)]));
}
