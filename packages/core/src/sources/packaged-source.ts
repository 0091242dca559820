import type { FolderSourceConfig } from './source-config.ts';

/** What has to happen before a shipped source can be used: nothing, a sign-in, or typing in a secret. */
export type PackagedSourceAuthMode = 'none' | 'oauth' | 'credential';

/** A source that ships with the app, as the user picks it from a list. */
export interface PackagedSourceSummary extends Pick<
  FolderSourceConfig,
  'name' | 'provider' | 'type' | 'tagline' | 'icon'
> {
  templateSlug: string;
  authMode: PackagedSourceAuthMode;
  config: FolderSourceConfig;
  guideRaw: string;
  permissionsRaw: string;
  iconDataUrl?: string;
}
