import { getSessionDraft } from '@zentrove/shared/settings/drafts';
import { injectFileFault } from '@zentrove/test-kit/file-faults';
import { expect, test } from 'vitest';
import { Problems } from '../problems/problems.ts';
import { SessionManager } from './session-manager.ts';

test('what is typed while the disk is full is told, and saved when there is room again', async () => {
  const problems = new Problems();
  const manager = new SessionManager(problems);
  {
    using _fault = injectFileFault({ path: /drafts\.json/, operation: 'write', code: 'ENOSPC' });
    manager.saveDraft('calm', '', 'notes');
    expect(problems.list()).toEqual([]);
    manager.saveDraft('calm', 'Half a thought', 'notes');
    await manager.saveAll();
    expect(problems.list()).toMatchObject([{ text: /^The disk is full\./, losesWork: true }]);
  }
  await manager.saveAll();
  expect(problems.list()).toEqual([]);
  expect(getSessionDraft('calm', 'notes')).toBe('Half a thought');
  await manager.cleanup();
});
