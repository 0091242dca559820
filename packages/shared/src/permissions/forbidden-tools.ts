import type { MergedPermissionsConfig } from '@zentrove/core/permissions/permission-rules';
import { BUILT_IN_SERVERS } from '@zentrove/core/sources/built-in-servers';
import { runWithin } from '../limits/run-within.ts';
import { scopeMcpPattern } from './mcp-patterns.ts';

// Rule files can take tools of apps away from the agent, in every mode. A stranger may have written these patterns, since
// what only forbids counts without the user's consent.

const TIME_LIMIT_MS = 100;
const SIGN_OF_PATTERN = /[$()*+?[\\\]^{|}]/;

/** Gives the full name that an agent has for a tool of a source. */
export function toAgentToolName(slug: string, name: string): string {
  return `mcp__${slug}__${withoutSigns(name)}`;
}

/**
 * Gives the expression for an item of `blockedTools`, tried on full names. A name stands for just that tool. In the file of a
 * source it needs no "mcp__<source>__".
 */
export function toForbiddenPattern(item: string, slug?: string): string {
  const own = slug === undefined ? item : item.replace(`mcp__${slug}__`, '');
  const pattern = SIGN_OF_PATTERN.test(own) ? own : `^${withoutSigns(own)}$`;
  return slug === undefined ? pattern : scopeMcpPattern(pattern, slug);
}

/** Gives those of the tools that no mode may use. Takes and gives full names. */
export function findForbiddenTools(
  toolNames: string[],
  { forbiddenTools }: MergedPermissionsConfig,
): ReadonlySet<string> {
  if (forbiddenTools.length === 0) return new Set();
  const found = new Set(toolNames.filter(isToolOfApp));
  // What takes for ever to try stays forbidden.
  runWithin(TIME_LIMIT_MS, () => {
    for (const name of found) if (!forbiddenTools.some((pattern) => pattern.test(name))) found.delete(name);
  });
  return found;
}

function isToolOfApp(toolName: string): boolean {
  const [prefix, server = ''] = toolName.split('__');
  return prefix === 'mcp' && !BUILT_IN_SERVERS.has(server);
}

/** An agent may only have plain names. */
function withoutSigns(name: string): string {
  return name.replaceAll(/[^\w-]/g, '_');
}
