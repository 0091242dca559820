import { getSessionPath } from '@zentrove/shared/sessions/session-folders';
import { expect, test } from 'vitest';
import type { StoredAttachment } from '#contract';
import { writeSessionNotes } from '../../files/session-notes.ts';
import { openSession } from '../testing/open-session.ts';
import { setSessionPermissionMode } from './session-settings.ts';

test('a new chat is one that was left empty, unless something was typed or chosen there or another window shows it', async () => {
  let id = '';
  {
    await using session = await openSession([], { permissionMode: 'ask' });
    ({ id } = session);
  }
  await using session = await openSession([], {}, id);
  const { manager, workspace, window } = session;
  const here = { page: { push: () => {} } };
  manager.setWindowManager({ getAllWindowsForWorkspace: () => [window, here] });
  const startChat = async () =>
    (await manager.createSession(workspace.id, { permissionMode: 'ask', reusesEmptyChat: true }, here)).id;

  expect(await startChat()).toBe(id);
  manager.setActiveViewingSession(id, workspace.id, here);
  expect(await startChat()).toBe(id);

  const file: StoredAttachment = {
    ...{ id: '1', type: 'text', name: 'a.txt', mimeType: 'text/plain', size: 1, storedPath: '/a.txt' },
  };
  const left = [id];
  for (const use of [
    (one: string) => manager.saveDraft(one, 'Half a thought', workspace.id),
    (one: string) => writeSessionNotes(getSessionPath(workspace.rootPath, one), 'Buy milk', ''),
    (sessionId: string) =>
      manager.drafts.changeFiles({ sessionId, added: [file], removedIds: [] }, workspace.id),
    (one: string) => setSessionPermissionMode(manager.heldSessions.find(one)!, 'safe', manager.heldSessions),
    (one: string) => manager.heldSessions.changeSession(manager.heldSessions.find(one)!, { labels: ['a'] }),
    (one: string) => manager.setActiveViewingSession(one, workspace.id, window),
  ]) {
    use(left.at(-1)!);
    left.push(await startChat());
  }
  expect(new Set(left).size).toBe(7);
  expect(await startChat()).toBe(left.at(-1));
});
