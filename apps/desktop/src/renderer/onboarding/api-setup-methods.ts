import type { ApiSetupMethod } from '#contract/channels/accounts';

/** All that there are, for a first start. */
export const ALL_API_SETUP_METHODS: ApiSetupMethod[] = [
  'managed_anthropic',
  'anthropic_api_key',
  'claude_oauth',
];

/** Those of which somebody may want several. */
const DEFAULT_API_SETUP_METHODS: ApiSetupMethod[] = ['anthropic_api_key', 'claude_oauth'];

/** The host knows by these names what kind of connection to make. */
const BASE_SLUG_FOR_METHOD: Record<ApiSetupMethod, string> = {
  managed_anthropic: 'managed-claude',
  anthropic_api_key: 'anthropic-api',
  claude_oauth: 'claude-max',
};

/** Gives the wanted ones, or the usual ones, as far as they work here. */
export function listAllowedMethods(
  wanted: readonly ApiSetupMethod[] | undefined,
  working: readonly ApiSetupMethod[] = [],
): ApiSetupMethod[] {
  const known = ALL_API_SETUP_METHODS.filter((method) => wanted?.includes(method));
  return (known.length > 0 ? known : DEFAULT_API_SETUP_METHODS).filter((method) => working.includes(method));
}

/** Gives the name of a new connection. One that is taken gets a number. */
export function chooseSlug(method: ApiSetupMethod, taken: ReadonlySet<string> = new Set()): string {
  const base = BASE_SLUG_FOR_METHOD[method];
  if (!taken.has(base)) return base;
  let number = 2;
  while (taken.has(`${base}-${number}`)) number += 1;
  return `${base}-${number}`;
}
