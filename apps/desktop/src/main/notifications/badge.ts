import type { AppBadge } from '@zentrove/desktop-shell';
import { getNotificationsEnabled } from '@zentrove/shared/settings/app-settings';
import { mainLog } from '../logger.ts';

// The number of unread sessions on the app's icon, where the system lets an app that a browser draws have one. The host
// counts them: of two windows that report theirs, the last one would win.

interface CountedSession {
  hasUnread?: boolean;
  hidden?: boolean;
}

/** Many sessions change at once, as when a workspace is read. */
const GATHER_MS = 100;

let badge: Pick<AppBadge, 'setCount'> | undefined;
let listSessions: () => CountedSession[] = () => [];
let shownCount = 0;
let gathering: NodeJS.Timeout | undefined;

/** @param list gives the sessions of all workspaces */
export function initBadge(appBadge: Pick<AppBadge, 'setCount'>, list: () => CountedSession[]): void {
  badge = appBadge;
  listSessions = list;
}

/** Call this when a session has come, changed or gone. */
export function updateBadgeSoon(): void {
  gathering ??= setTimeout(() => {
    gathering = undefined;
    updateBadgeCount().catch((error: unknown) => mainLog.error('Failed to count unread sessions:', error));
  }, GATHER_MS).unref();
}

export async function updateBadgeCount(): Promise<void> {
  const unread = listSessions().filter(({ hasUnread, hidden }) => hasUnread && !hidden);
  await showCount(unread.length > 0 && getNotificationsEnabled() ? unread.length : 0);
}

export function clearBadgeCount(): Promise<void> {
  return showCount(0);
}

/** A system that shows none is no failure. */
async function showCount(count: number): Promise<void> {
  if (count === shownCount) return;
  shownCount = count;
  try {
    await badge?.setCount(count);
    mainLog.info('Badge count updated:', count);
  } catch (error) {
    mainLog.error('Failed to update badge count:', error);
  }
}
