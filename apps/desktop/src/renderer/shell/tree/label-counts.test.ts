import { expect, test } from 'vitest';
import { countLabels } from './label-counts.ts';

test('a session counts once for each label that it carries or that stands above one of those', () => {
  const labels = [
    {
      id: 'work',
      name: 'Work',
      children: [{ id: 'client', name: 'Client', children: [{ id: 'bug', name: 'Bug' }] }],
    },
    { id: 'rest', name: 'Rest' },
  ];
  const sessions = [
    { labels: ['client'] },
    { labels: ['client::Ada'] },
    { labels: ['work'] },
    { labels: ['work', 'client', 'bug', 'gone'] },
    {},
  ];
  expect(Object.fromEntries(countLabels(sessions, labels))).toEqual({ work: 4, client: 3, bug: 1 });
});
