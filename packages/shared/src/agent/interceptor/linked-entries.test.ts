import { afterAll, expect, test } from 'vitest';
import { linkEntries } from './linked-entries.ts';

const { stringify } = JSON;
afterAll(() => void (JSON.stringify = stringify));

test('results and late notes about failures follow the last entry, and nothing else in the file changes', () => {
  linkEntries();
  const write = (uuid: string, parentUuid: string, more = {}) =>
    JSON.parse(JSON.stringify({ uuid, parentUuid, ...more })).parentUuid;
  expect(write('calls', 'question')).toBe('question');
  expect(write('skill', 'calls')).toBe('calls');
  expect(write('result', 'calls', { sourceToolAssistantUUID: 'calls' })).toBe('skill');
  // The SDK writes some entries again, and a sub-agent has a file of its own.
  expect(write('calls', 'question')).toBe('question');
  expect(write('of sub-agent', 'its question', { isSidechain: true })).toBe('its question');
  expect(write('failure', 'question', { subtype: 'api_error' })).toBe('result');
});
