import { useState } from 'react';

export type PushGate = ReturnType<typeof createPushGate>;

/** The one gate of a window. */
export function usePushGate(): PushGate {
  return useState(createPushGate)[0];
}

/**
 * What the host tells of a workspace passes here. The window takes it only while it holds that workspace: what comes while
 * it is still loading, or on its way from another one, waits.
 */
export function createPushGate() {
  /** Null while nothing is kept. */
  let waiting: (() => void)[] | null = null;
  let isOpen = false;
  return {
    /** @param take has the window take over what it was told */
    pass(take: () => void): void {
      if (isOpen) take();
      else waiting?.push(take);
    },
    /** What comes from now on waits. What waits already is forgotten: the window asks for something newer. */
    hold(): void {
      isOpen = false;
      waiting = [];
    },
    /** Lets in what waits, and then all that comes. */
    open(): void {
      const kept = waiting ?? [];
      waiting = null;
      isOpen = true;
      for (const take of kept) take();
    },
    /** Opens when this has settled, unless the window is on its way to another workspace by then. */
    async openAfter(preparation: Promise<unknown>): Promise<void> {
      const kept = waiting;
      await preparation;
      if (waiting === kept) this.open();
    },
    /** Nothing is let in or kept, for a window that holds no workspace. */
    close(): void {
      isOpen = false;
      waiting = null;
    },
  };
}
