import { describeSecretRecipient } from '@zentrove/core/sources/secret-address';
import { useAtomValue } from 'jotai';
import type { LoadedSource } from '#contract';
import { createHostValue } from '../environment/host-value.ts';
import { windowWorkspaceIdAtom } from '../workspace/workspace.ts';

const useSources = createHostValue<LoadedSource[] | undefined>({
  initial: undefined,
  ask: (workspaceId) => window.windowBridge.getSources(workspaceId),
  listen: (_workspaceId, { show }) => window.windowBridge.onSourcesChanged(show),
});

/** Says where a secret goes that the user types in for a source, by the settings as they are at this moment. */
export function useSecretRecipient(sourceSlug: string | undefined): string | undefined {
  const sources = useSources(useAtomValue(windowWorkspaceIdAtom)).value;
  const source = sources?.find(({ config }) => config.slug === sourceSlug);
  return source && describeSecretRecipient(source.config);
}
