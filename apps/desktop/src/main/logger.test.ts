import { expect, test, vi } from 'vitest';

test('what is logged stays in its line and commands no terminal', async () => {
  vi.spyOn(process, 'argv', 'get').mockReturnValue(['node', 'start.mjs', '--debug']);
  const { mainLog } = await import('./logger.ts');
  const stderr = vi.spyOn(process.stderr, 'write').mockReturnValue(true);
  const error = Object.assign(new Error(), { stack: 'Error: \u001b[2Jno\n2026 ERROR [main] forged' });
  mainLog.warn('a\nb\u202e', { name: '\u0007' }, undefined, error);
  const [[line] = []] = stderr.mock.calls;
  stderr.mockRestore();
  expect(String(line).replace(/^\S+Z /, '')).toBe(
    'WARN  [main] a\\nb\\u202e {"name":"\\u0007"} undefined Error: \\u001b[2Jno\n    2026 ERROR [main] forged\n',
  );
});
