import { expect, test } from 'vitest';
import { extractBashWriteTarget, getPathHint } from './write-target.ts';

test.each([
  ['echo hi > "/tmp/x y.txt"', '/tmp/x y.txt'],
  ['ls >> out.txt; pwd', 'out.txt'],
  [`bash -lc 'ls > /tmp/out'`, '/tmp/out'],
  ['ls > /dev/null', undefined],
  ['ls 2>/dev/null > out.txt', undefined],
  [`Get-Date | Out-File -FilePath 'a b.txt'`, 'a b.txt'],
  [`Get-Date | Out-File 'a.txt'`, 'a.txt'],
  [`Get-Date | Out-File -Force 'a.txt'`, undefined],
  [`Set-Content -Path "a.txt" -Value x`, 'a.txt'],
])('%s writes %s', (command, target) => {
  expect(extractBashWriteTarget(command)).toBe(target);
});

test.each([
  ['/h/.zentrove/workspaces/w/sessions/A1/x.md', 'not the session folder directly'],
  ['/h/.zentrove/workspaces/w/sessions/b2/plans/x.md', 'Current session is "A1"'],
  ['/h/.zentrove/workspaces/w/x.md', 'not the workspace root'],
  ['/tmp/x.md', 'Use plansFolderPath or dataFolderPath'],
  ['/h/.zentrove/workspaces/w/sessions/A1/plans/x.md', undefined],
])('%s: %s', (target, hint) => {
  const found = getPathHint(target, '/h/.zentrove/workspaces/w/sessions/A1/plans');
  if (hint) expect(found).toContain(hint);
  else expect(found).toBeUndefined();
});
