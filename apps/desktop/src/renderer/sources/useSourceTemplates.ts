import type { PackagedSourceSummary } from '#contract';
import { createHostValue } from '../environment/host-value.ts';

/** The apps that the catalog offers. They ship with this version, and stay the same while it runs. */
export const useSourceTemplates = createHostValue<PackagedSourceSummary[]>({
  initial: [],
  ask: () => window.windowBridge.getPackagedSourceTemplates(),
});
