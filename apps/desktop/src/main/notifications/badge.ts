import type { AppBadge } from '@zentrove/desktop-shell';
import { mainLog } from '../logger.ts';

// The number of unread sessions on the app's icon, where the system lets an app that a browser draws have one.

let badge: Pick<AppBadge, 'setCount'> | undefined;
let currentBadgeCount = 0;

export function initBadge(appBadge: Pick<AppBadge, 'setCount'>): void {
  badge = appBadge;
}

/** 0 takes the count away. A system that shows none is no failure. */
export async function updateBadgeCount(count: number): Promise<void> {
  const shown = Number.isSafeInteger(count) && count > 0 ? count : 0;
  if (shown === currentBadgeCount) return;
  currentBadgeCount = shown;
  try {
    await badge?.setCount(shown);
    mainLog.info('Badge count updated:', shown);
  } catch (error) {
    mainLog.error('Failed to update badge count:', error);
  }
}

export function clearBadgeCount(): Promise<void> {
  return updateBadgeCount(0);
}
