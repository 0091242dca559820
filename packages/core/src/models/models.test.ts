import { expect, test } from 'vitest';
import {
  type ConnectionModel,
  DEFAULT_MODEL,
  findSmallModel,
  getModelDisplayName,
  getModelIdByShortName,
  getModelShortName,
  isClaudeModel,
} from './models.ts';

test.each([
  ['claude-opus-4-6', 'Opus 4.6', 'Opus'],
  ['claude-opus-4-5-20251101', 'Opus 4.5', 'Opus'],
  ['claude-sonnet-4-5', 'Sonnet 4.5', 'Sonnet'],
  ['gpt-4o', 'Gpt 4o', 'Gpt-4o'],
  ['llama', 'Llama', 'Llama'],
  ['anthropic/claude-opus-4.6', 'Anthropic/opus 4.6', 'claude-opus-4.6'],
  ['custom/', 'Custom/', 'custom/'],
  ['', '', ''],
])('the model "%s" is shown as "%s" and, in short, as "%s"', (id, name, shortName) => {
  expect([getModelDisplayName(id), getModelShortName(id)]).toEqual([name, shortName]);
});

test.each<[ConnectionModel[] | undefined, string | undefined]>([
  [['big', 'anthropic/HAIKU', 'other'], 'anthropic/HAIKU'],
  [['big', { id: 'quick', name: 'Haiku 4.5' }, 'other'], 'quick'],
  [['big', 'medium'], 'medium'],
  [[], undefined],
  [undefined, undefined],
])('of the models %o the small one is %s', (models, id) => {
  expect(findSmallModel({ models })).toBe(id);
});

test('models are found by their exact short names; Claude models behind any service are known', () => {
  expect(DEFAULT_MODEL).toBe('claude-opus-4-6');
  expect(() => getModelIdByShortName('opus')).toThrow('Model not found: opus');
  const ids = ['CLAUDE-opus', 'anthropic/claude-opus-4.6', 'claudette', 'gpt-4o'];
  expect(ids.map(isClaudeModel)).toEqual([true, true, false, false]);
});
