import { updateSessionMetadata } from '@zentrove/shared/sessions/session-changes';
import { expect, test } from 'vitest';
import { openSession } from './testing/open-session.ts';

test('windows show the mode that counts, whatever others write into the file', async () => {
  await using session = await openSession([], { permissionMode: 'safe' });
  const { workspace, manager, id, events } = session;
  const told = () =>
    events.flatMap((event) => (event.type === 'permission_mode_changed' ? event.permissionMode : []));
  const shown = () => manager.getSessions()[0]?.permissionMode;
  await updateSessionMetadata(workspace.rootPath, id, { permissionMode: 'allow-all' });
  expect([shown(), told()]).toEqual(['ask', ['ask']]);
  await session.ask({ type: 'setPermissionMode', mode: 'allow-all' });
  expect([shown(), told()]).toEqual(['allow-all', ['ask', 'allow-all']]);
  await manager.cleanup();

  await using later = await openSession([], undefined, id);
  expect(later.shown()).toMatchObject({ permissionMode: 'allow-all' });
});
