import { getSourceUrl } from './secret-address.ts';
import type { FolderSourceConfig } from './source-config.ts';

// Shipped sources say "your-store" where the name of the user's own shop belongs. A secret belongs to the address that it was
// given for, and would be lost when that is put right.

const OPEN_NAME = /^your-(?:store|metabase)(?=\.)/i;

/** Says what is missing while the address of a source does not name the user's own shop or server. */
export function describeOpenAddress(config: FolderSourceConfig): string | undefined {
  // Nobody has checked these settings.
  const addresses = [getSourceUrl(config), ...Object.values(config.mcp?.env ?? {})].map(String);
  const openName = addresses.map(findOpenName).find(Boolean);
  if (!openName) return undefined;
  return `The address of ${config.name} still says “${openName}”. The name of your own comes first: tell it to the agent, or put it into the settings of the source.`;
}

export function findOpenName(address: string): string | undefined {
  return URL.canParse(address) ? OPEN_NAME.exec(new URL(address).hostname)?.[0] : undefined;
}
