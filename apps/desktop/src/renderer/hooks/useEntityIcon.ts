import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { ResolvedEntityIcon } from '../lib/entity-icon.ts';
import { findIcon, getConfiguredIcon, iconCache, type EntityIconOptions } from '../lib/icon-cache.ts';

const FALLBACK: ResolvedEntityIcon = { kind: 'fallback', colorable: false };

/** Gives what is known at once. What must be looked for takes the place of the icon shown before when it is found. */
export function useEntityIcon({
  entityType,
  workspaceId,
  identifier,
  iconValue,
  iconPath,
  iconDir,
  iconFileName,
  serviceUrl,
}: EntityIconOptions): ResolvedEntityIcon {
  const cache = iconCache[entityType];
  const version = useSyncExternalStore(cache.subscribe, cache.getVersion);
  const configured = useMemo(() => getConfiguredIcon(iconValue), [iconValue]);
  const known = configured ?? cache.get(workspaceId, identifier);
  const [shown, setShown] = useState(known ?? FALLBACK);
  if (known && known !== shown) setShown(known);

  useEffect(() => {
    if (known) return undefined;
    let isWanted = true;
    void findIcon({
      entityType,
      workspaceId,
      identifier,
      iconValue,
      iconPath,
      iconDir,
      iconFileName,
      serviceUrl,
    }).then((icon) => {
      if (!isWanted) return;
      if (icon) iconCache[entityType].set(workspaceId, identifier, icon);
      setShown(icon ?? FALLBACK);
    });
    return () => {
      isWanted = false;
    };
  }, [
    known,
    version,
    entityType,
    workspaceId,
    identifier,
    iconValue,
    iconPath,
    iconDir,
    iconFileName,
    serviceUrl,
  ]);

  return shown;
}
