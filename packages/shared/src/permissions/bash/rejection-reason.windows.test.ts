import { readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { applyDefaultConfig, SAFE_MODE_CONFIG } from '../merged-permissions.ts';
import { parsePermissionsJson } from '../permissions-config.ts';
import { getBashRejectionReason } from './rejection-reason.ts';

vi.hoisted(() => Object.defineProperty(process, 'platform', { value: 'win32' }));
const rules = { ...SAFE_MODE_CONFIG, readOnlyBashPatterns: [] };
const shipped = new URL('../../../../../apps/desktop/resources/permissions/default.json', import.meta.url);
applyDefaultConfig(rules, parsePermissionsJson(readFileSync(shipped, 'utf8')));

test.each([
  [String.raw`grep "\"name\"" package.json; ls "C:\Program Files"`, true],
  [String.raw`echo "say \"hi\"" && touch new && echo "say \"hi\""`, false],
  [String.raw`ls C:\ # the drive; touch new`, false],
  [String.raw`cat C:\"; touch new; echo C:\"`, false],
])('%s only reads: %s', async (command, onlyReads) => {
  expect((await getBashRejectionReason(command, rules)) === undefined).toBe(onlyReads);
});
