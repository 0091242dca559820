import type { AutomationRunUnderWay } from '#contract/channels/automations';

// The history names a run when it is over. Until then its chat may wait for the user, who has to find it.

/** By the folders of their workspaces. */
const underWay = new Map<string, ReadonlySet<AutomationRunUnderWay>>();

export function listRunsUnderWay(workspaceRoot: string): AutomationRunUnderWay[] {
  return [...(underWay.get(workspaceRoot) ?? [])];
}

/** Gives the function to call when the run is over. */
export function beginRun(workspaceRoot: string, run: AutomationRunUnderWay): () => void {
  const change = (runs: AutomationRunUnderWay[]) => void underWay.set(workspaceRoot, new Set(runs));
  change([...listRunsUnderWay(workspaceRoot), run]);
  return () => change(listRunsUnderWay(workspaceRoot).filter((other) => other !== run));
}
