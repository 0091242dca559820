import type { StoredMessage } from '@zentrove/core/sessions/stored-session';
import { expect, test } from 'vitest';
import { joinMessages } from './foreign-messages.ts';

/** Reads "12 assistant a: Hello" as a message of that time, type, id and content; "12 tool a: error Interrupted" too. */
function read(line: string): StoredMessage {
  const [, timestamp, type, id = '', content = ''] = /^(\d+) (\w+) (\S+): (.*)$/.exec(line) ?? [];
  const message = { id, type: type as StoredMessage['type'], content, timestamp: Number(timestamp) };
  const [toolStatus, ...words] = content.split(' ');
  if (type !== 'tool') return message;
  return { ...message, toolStatus: toolStatus as StoredMessage['toolStatus'], toolResult: words.join(' ') };
}
const write = ({ timestamp, type, id, content }: StoredMessage) => `${timestamp} ${type} ${id}: ${content}`;

test.each([
  {
    name: 'messages of both stand in the order of their times',
    ours: ['1 user a: Hello', '4 user d: More'],
    theirs: ['1 user a: Hello', '2 user b: And I', '3 assistant c: Yes', '5 user e: Thanks'],
    joined: [
      '1 user a: Hello',
      '2 user b: And I',
      '3 assistant c: Yes',
      '4 user d: More',
      '5 user e: Thanks',
    ],
  },
  {
    name: 'an old copy brings back neither old texts nor what was deleted',
    ours: ['1 user a: Hello', '2 assistant b: A whole answer', '3 tool c: completed 12', '5 info e: New'],
    theirs: [
      '1 user a: Hello',
      '2 assistant b: A wh',
      '3 tool c: error Interrupted',
      '4 user d: Deleted',
      '5 info e: Old',
    ],
    joined: ['1 user a: Hello', '2 assistant b: A whole answer', '3 tool c: completed 12', '5 info e: New'],
  },
  {
    name: 'a turn that broke off here and went on there has its end, and no word of an interruption',
    ours: [
      '1 user a: Go',
      '2 assistant b: A wh',
      '3 tool c: error Interrupted',
      '4 info x: Response interrupted',
    ],
    theirs: [
      '1 user a: Go',
      '2 assistant b: A whole answer',
      '3 tool c: completed 12',
      '5 assistant e: Done',
    ],
    joined: [
      '1 user a: Go',
      '2 assistant b: A whole answer',
      '3 tool c: completed 12',
      '5 assistant e: Done',
    ],
  },
  {
    name: 'a turn that was interrupted for both says so, also when another one follows there',
    ours: ['1 user a: Go', '2 info x: Response interrupted'],
    theirs: ['1 user a: Go', '3 user b: Again', '4 assistant c: Done'],
    joined: ['1 user a: Go', '2 info x: Response interrupted', '3 user b: Again', '4 assistant c: Done'],
  },
])('$name', ({ ours, theirs, joined }) => {
  const knownIds = new Set([...ours.map((line) => read(line).id), 'd']);
  const { messages, foreign, outdatedIds } = joinMessages(ours.map(read), theirs.map(read), knownIds);
  expect(messages.map(write)).toEqual(joined);
  expect(foreign.map(write)).toEqual(joined.filter((line) => !ours.includes(line)));
  expect(outdatedIds).toEqual(
    ours
      .map(read)
      .filter(({ id }) => !messages.some((one) => one.id === id))
      .map(({ id }) => id),
  );
});
