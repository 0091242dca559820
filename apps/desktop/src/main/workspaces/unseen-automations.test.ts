import { renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { addWorkspace } from '@zentrove/shared/settings/workspaces';
import { ownHome } from '@zentrove/test-kit/own-home';
import { afterEach, expect, test, vi } from 'vitest';
import { openSession } from '../sessions/testing/open-session.ts';
import { runUnseenAutomations } from './unseen-automations.ts';
import { WorkspaceWatchers } from './workspace-watchers.ts';

afterEach(() => void vi.useRealTimers());

test('a schedule runs where no window has been, once its drive is there, as its file has it', async () => {
  const write = (event: string) => {
    const automation = { id: 'a', cron: '* * * * *', actions: [{ type: 'prompt', prompt: event }] };
    return ownHome.write('drive/letters/automations.json', { automations: { [event]: [automation] } });
  };
  const file = write('SchedulerTick');
  await using session = await openSession([]);
  const { id } = addWorkspace({ name: 'Work', rootPath: join(ownHome.path, 'drive/letters') });
  renameSync(join(ownHome.path, 'drive'), join(ownHome.path, 'away'));
  const watchers = new WorkspaceWatchers(session.manager, {
    broadcastToAll: () => {},
    getAllWindowsForWorkspace: () => [],
  });
  const createSession = vi.spyOn(session.manager, 'createSession').mockRejectedValue(new Error('Enough'));
  const follow = vi.fn(async () => {});
  vi.useFakeTimers();
  /** What is asked of files takes its own time. */
  const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
  const runs = async () => {
    createSession.mockClear();
    await pass(60);
    return createSession.mock.calls.map(([workspaceId]) => workspaceId);
  };

  runUnseenAutomations(watchers, follow);
  expect(await runs()).toEqual([]);
  renameSync(join(ownHome.path, 'away'), join(ownHome.path, 'drive'));
  await expect.poll(runs).toEqual([id]);
  rmSync(file);
  await expect.poll(runs).toEqual([]);
  // Whoever waits for what happens in chats has to hear of them.
  expect(follow).not.toHaveBeenCalled();
  write('LabelAdd');
  await expect.poll(() => pass(5).then(() => follow.mock.calls)).toEqual([[id]]);
  await watchers.stop();
});
