import type { PermissionsFile } from '@zentrove/core/permissions/permissions-file';
import { expect, test } from 'vitest';
import { buildCustomPermissionsData } from './permission-rows.ts';

test('of the rules of a workspace, its settings list what counts', () => {
  const file: PermissionsFile = {
    blockedTools: ['mcp__shop__buy'],
    allowedBashPatterns: ['^make ', '['],
    allowedWritePaths: ['notes/**'],
  };
  const list = (content: object, isWaiting = false) =>
    buildCustomPermissionsData(content, isWaiting).map(({ access, pattern }) => `${access} ${pattern}`);
  const blocked = 'blocked mcp__shop__buy';
  expect(list(file)).toEqual([blocked, 'allowed ^make ', 'allowed Write to: notes/**']);
  expect(list(file, true)).toEqual([blocked]);
  expect(list({ ...file, allowedMcpPatterns: 'list' })).toEqual([blocked]);
});
