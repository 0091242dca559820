import { expect, test } from 'vitest';
import type { FileAttachment } from '#contract';
import {
  clearSessionDraftAttachments,
  deleteSessionDraftAttachments,
  getSessionDraftAttachments,
  setSessionDraftAttachments,
  type DraftAttachments,
} from './session-draft-attachments.ts';

const file = (name: string): FileAttachment => ({
  type: 'text',
  path: `/${name}`,
  name,
  mimeType: 'text/plain',
  size: 1,
});

test('each session keeps its own attachments', () => {
  const drafts: DraftAttachments = new Map();
  const chosen = [file('a')];
  setSessionDraftAttachments(drafts, 'one', chosen);
  setSessionDraftAttachments(drafts, 'two', [file('b')]);
  chosen.push(file('later'));
  expect(getSessionDraftAttachments(drafts, 'one')).toEqual([file('a')]);

  setSessionDraftAttachments(drafts, 'one', []);
  expect([...drafts.keys()]).toEqual(['two']);
  expect(getSessionDraftAttachments(drafts, 'one')).toBe(getSessionDraftAttachments(drafts, 'unknown'));

  setSessionDraftAttachments(drafts, 'one', [file('a')]);
  deleteSessionDraftAttachments(drafts, 'two');
  expect([...drafts.keys()]).toEqual(['one']);
  clearSessionDraftAttachments(drafts);
  expect(drafts.size).toBe(0);
});
