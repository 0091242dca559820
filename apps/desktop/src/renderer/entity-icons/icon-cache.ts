import type { ResolvedEntityIcon } from '../kit/icons/resolved-icon.ts';

// Only pictures that the host has are drawn, and emoji. Any other address would learn of each look at an icon, and files of a
// workspace may come from anybody: the host fetches what they name, and keeps it as a file.

/** What an icon is found by. What the configuration names goes before files, and files go before a service's logo. */
export interface EntityIconOptions {
  entityType: keyof typeof iconCache;
  /** The workspace's id or the name of its folder, whichever the entity carries. */
  workspaceId: string;
  /** A slug, or the id of a status. */
  identifier: string;
  /** What the configuration names, unchecked: an emoji, a file of `iconDir` that begins with "./", or where the host got the icon. */
  iconValue?: unknown;
  /** A file that is known to be the icon. */
  iconPath?: string;
  /** The folder, within the workspace, where the icon lies. */
  iconDir?: string;
  /** The icon's name in that folder, without its extension. */
  iconFileName?: string;
  /** The service whose logo stands in for a missing icon. */
  serviceUrl?: string;
}

/** Marks an emoji where icons are texts. All others are URLs. */
export const EMOJI_ICON_PREFIX = 'emoji:';

/** The icons that the window has found. Clear those whose files may have changed: what shows them looks again. */
export const iconCache = {
  source: createIconCache(),
  skill: createIconCache(),
  status: createIconCache(),
};

/** By service. */
export const logoUrlCache = new Map<string, string | null>();
/** Requests that are under way. A long list shows the same few icons in all its rows at once. */
export const readings = new Map<string, Promise<ResolvedEntityIcon | undefined>>();

/** For a change of the workspace's sources. */
export function clearSourceIconCaches(): void {
  logoUrlCache.clear();
  iconCache.source.clear();
}

export function getSourceIconSync(workspaceKey: string, slug: string): string | null {
  return toText(iconCache.source.get(workspaceKey, slug));
}

export function getSkillIconSync(workspaceKey: string, slug: string): string | null {
  return toText(iconCache.skill.get(workspaceKey, slug));
}

function createIconCache() {
  const icons = new Map<string, ResolvedEntityIcon>();
  const listeners = new Set<() => void>();
  let version = 0;
  return {
    get: (workspaceId: string, identifier: string) => icons.get(`${workspaceId}:${identifier}`),
    set: (workspaceId: string, identifier: string, icon: ResolvedEntityIcon) =>
      icons.set(`${workspaceId}:${identifier}`, icon),
    clear() {
      icons.clear();
      readings.clear();
      version += 1;
      for (const listener of listeners) listener();
    },
    /** Counts how often the cache was cleared. */
    getVersion: () => version,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

export function toText(icon: ResolvedEntityIcon | undefined): string | null {
  if (icon?.kind === 'emoji') return EMOJI_ICON_PREFIX + icon.value;
  return icon?.kind === 'file' ? icon.value : null;
}
