import { totalmem } from 'node:os';

/** An agent process that waits for its next message. */
export interface KeptChild {
  /** Something runs in it that would end with it. */
  readonly isBusy: boolean;
  letGo(): void;
}

/** Each takes about 200 MB while it waits. */
const MOST_CHILDREN = totalmem() < 12 * 2 ** 30 ? 2 : 4;
/** The one that was used last stands at the end. */
const kept = new Set<KeptChild>();

/** Notes that a child is used, and lets go of those that have been idle longest when there are too many. */
export function keepChild(child: KeptChild): void {
  kept.delete(child);
  kept.add(child);
  const idle = [...kept].filter((one) => one !== child && !one.isBusy);
  for (const one of idle.slice(0, Math.max(kept.size - MOST_CHILDREN, 0))) {
    kept.delete(one);
    one.letGo();
  }
}

export function forgetChild(child: KeptChild): void {
  kept.delete(child);
}
