import { expect, test } from 'vitest';
import { openContext, textOf } from '../testing/tool-context.ts';
import { type DraftMessageInput, handleDraftMessagePrompt } from './draft-message.ts';

async function draft(input: Partial<DraftMessageInput>) {
  const { context, asked } = openContext();
  const result = await handleDraftMessagePrompt(context, { message: ' Hello ', ...input });
  return { text: textOf(result), request: asked[0] };
}

test('a draft reaches the user whole', async () => {
  const { text, request } = await draft({
    medium: 'slack',
    appName: ' ',
    subject: ' ',
    recipients: [' ann ', '', 'ann', 'bob'],
  });
  expect(text).toBe('Draft message requested for Slack. Waiting for user confirmation.');
  expect(request).toEqual({
    requestId: expect.stringMatching(/^draft-\d+-[0-9a-z]{1,6}$/),
    sessionId: 'today',
    medium: 'slack',
    appName: 'Slack',
    to: 'ann, ann, bob',
    recipients: ['ann', 'ann', 'bob'],
    recipientDetails: [
      { id: 'ann', raw: 'ann' },
      { id: 'ann', raw: 'ann' },
      { id: 'bob', raw: 'bob' },
    ],
    message: 'Hello',
  });
});

test.each<[Partial<DraftMessageInput>, object]>([
  [{ to: ' a; b\nc ' }, { to: 'a; b\nc', recipients: ['a', 'b', 'c'], appName: 'Message' }],
  [
    {
      to: 'x',
      recipients: ['y'],
      recipientDetails: [{ id: ' ' }, { id: ' a@b.example ', displayName: 'Ann', raw: ' ' }],
    },
    { to: 'x', recipients: ['a@b.example'], recipientDetails: [{ id: 'a@b.example', displayName: 'Ann' }] },
  ],
])('the recipients of %j', async (input, expected) => {
  expect((await draft(input)).request).toMatchObject(expected);
});

test.each<[Partial<DraftMessageInput>, string]>([
  [{ to: 'ann', message: ' \n' }, '[ERROR] draft_message requires a non-empty message.'],
  [{}, '[ERROR] draft_message requires at least one recipient via to or recipients.'],
  [
    { recipientDetails: [{ id: ' ' }], to: 'ann' },
    '[ERROR] draft_message requires at least one recipient via to or recipients.',
  ],
])('nothing is asked for %j', async (input, text) => {
  expect(await draft(input)).toEqual({ text, request: undefined });
});
