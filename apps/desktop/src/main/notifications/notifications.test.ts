import type { NotificationOptions } from '@zentrove/desktop-shell';
import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test, vi } from 'vitest';
import type { WindowManager } from '../windows/window-manager.ts';
import { clearBadgeCount, initBadge, updateBadgeCount } from './badge.ts';
import { initNotificationService, showNotification } from './notifications.ts';

test('a click on a notification opens its session as soon as the window listens, if there still is a workspace', async () => {
  const workspace = { id: 'w1', name: 'Notes', rootPath: `${ownHome.path}/notes`, createdAt: 1 };
  ownHome.write('notes/config.json', { name: 'Notes' });
  ownHome.write('.zentrove/config.json', { workspaces: [workspace] });
  const shown: NotificationOptions[] = [];
  const shellNotifications = {
    isSupported: true,
    show: async (options: NotificationOptions) => void shown.push(options),
  };
  const page = { push: vi.fn(), listensTo: vi.fn(async () => page.listensTo.mock.calls.length > 2) };
  const windows = {
    focusOrCreateWindow: vi.fn(async () => ({ page, isDestroyed: false })),
    focusFirstWindow: vi.fn(async () => {}),
  };
  initNotificationService(shellNotifications, windows as unknown as WindowManager);

  await showNotification('Done', 'The letter is written', 'w1', 's1');
  await showNotification('Done', 'Elsewhere', 'gone', 's2');
  await showNotification('Notifications enabled', 'You will be notified when tasks complete.');
  for (const { onClick } of shown) onClick?.();
  await expect.poll(() => page.push).toHaveBeenCalledOnce();
  expect(page.push).toHaveBeenCalledWith('notification:navigate', { workspaceId: 'w1', sessionId: 's1' });
  expect(windows.focusOrCreateWindow.mock.calls).toEqual([['w1']]);
  expect(windows.focusFirstWindow).toHaveBeenCalledTimes(2);

  shellNotifications.isSupported = false;
  await showNotification('Nobody', 'sees it');
  expect(shown).toHaveLength(3);
});

test('the badge shows each count once, and a desktop without one is no failure', async () => {
  const counts: number[] = [];
  initBadge({
    setCount: async (count) => {
      counts.push(count);
      if (count === 3) throw new Error('No bus');
    },
  });
  for (const count of [0, 2, 2, 3, 3, NaN, -1, 1]) await updateBadgeCount(count);
  await clearBadgeCount();
  expect(counts).toEqual([2, 3, 0, 1, 0]);
});
