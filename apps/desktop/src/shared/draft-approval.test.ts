import { expect, test } from 'vitest';
import { createDraftApprovalMessage } from './draft-approval.ts';

test('the agent gets the draft in one JSON block, even when the draft holds a block itself', () => {
  const draft = {
    medium: 'email',
    appName: 'Mail',
    to: 'Ann <ann@example.com>',
    recipients: ['ann@example.com'],
    recipientDetails: [{ id: 'ann@example.com', displayName: 'Ann' }],
    subject: 'How to',
    message: 'Run this:\n```json\n{}\n```\nThen "restart".',
  } as const;
  const message = createDraftApprovalMessage({
    ...draft,
    recipients: [...draft.recipients],
    recipientDetails: [...draft.recipientDetails],
    requestId: 'draft-1',
    sessionId: 's1',
  });
  expect(message).toMatch(/^User approved draft message for sending\.\n/);
  const [, json = ''] = /```json\n(.*?)\n```/s.exec(message) ?? [];
  expect(JSON.parse(json)).toEqual({
    action: 'send_draft_message',
    requestId: 'draft-1',
    draft_message: draft,
  });
});
