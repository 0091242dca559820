import type { SourceConnectionStatus } from './source-config.ts';
import type { LoadedSource } from './source.ts';

const STATUSES: Record<SourceConnectionStatus, true> = {
  connected: true,
  needs_auth: true,
  failed: true,
  untested: true,
  disabled: true,
  local_disabled: true,
};

/**
 * What is known of a source's connection. Undefined when only its other settings can tell.
 * @param localMcpEnabled whether the workspace lets servers run on this computer
 */
export function getKnownConnectionStatus(
  { config }: Pick<LoadedSource, 'config'>,
  localMcpEnabled = true,
): SourceConnectionStatus | undefined {
  const { enabled, mcp, connectionStatus } = config;
  if (enabled === false) return 'disabled';
  if (mcp?.transport === 'stdio' && !localMcpEnabled) return 'local_disabled';
  // Nobody has checked the source's settings.
  return connectionStatus && Object.hasOwn(STATUSES, connectionStatus) ? connectionStatus : undefined;
}

/**
 * The status to show. A server on this computer whose settings name a sign-in is shown to need it, though
 * `isAuthReconnectEligible` offers none: the app signs in to remote servers alone.
 */
export function deriveConnectionStatus(
  source: Pick<LoadedSource, 'config'>,
  localMcpEnabled?: boolean,
): SourceConnectionStatus {
  const known = getKnownConnectionStatus(source, localMcpEnabled);
  if (known) return known;
  const { type, mcp, api, isAuthenticated } = source.config;
  const needsAuthentication = [mcp?.authType, api?.authType].some((kind) => kind && kind !== 'none');
  if (needsAuthentication && !isAuthenticated) return 'needs_auth';
  return isAuthenticated || type === 'local' ? 'connected' : 'untested';
}
