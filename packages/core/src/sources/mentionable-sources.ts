import type { LoadedSource } from './source.ts';

/** A message can name a source only while the source is connected. */
export function isMentionableSource({ config }: LoadedSource): boolean {
  // Nobody has checked the source's settings.
  const hasText = (value: unknown) => typeof value === 'string' && value !== '';
  return config.connectionStatus === 'connected' && hasText(config.name) && hasText(config.slug);
}

export function filterMentionableSources(sources: LoadedSource[]): LoadedSource[] {
  return sources.filter(isMentionableSource);
}

export function getMentionableSourceSlugs(sources: LoadedSource[]): string[] {
  return filterMentionableSources(sources).map(({ config }) => config.slug);
}
