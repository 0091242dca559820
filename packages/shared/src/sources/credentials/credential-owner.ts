import type { CredentialId, SOURCE_CREDENTIAL_TYPES } from '@zentrove/core/credentials/credential-id';
import type { LoadedSource } from '@zentrove/core/sources/source';
import { getWorkspaceByFolder } from '../../settings/workspaces.ts';

export type SourceCredentialType = (typeof SOURCE_CREDENTIAL_TYPES)[number];

/**
 * Gives the workspace under which a source's secrets are kept. The name of its folder would not do: two workspaces in
 * folders called `notes` would share their sign-ins. It serves only where the folder is not registered.
 */
export function getCredentialOwner(source: Pick<LoadedSource, 'workspaceRootPath' | 'workspaceId'>): string {
  return getWorkspaceByFolder(source.workspaceRootPath)?.id || source.workspaceId;
}

export function getSourceCredentialId(source: LoadedSource, type: SourceCredentialType): CredentialId {
  return { type, workspaceId: getCredentialOwner(source), sourceId: source.config.slug };
}
