import { expect, test, vi } from 'vitest';

test.each([
  ['MacIntel', 'isMac', '/home/me/projects', 'projects'],
  ['Win32', 'isWindows', 'C:\\notes\\todo', 'todo'],
  ['Win32', 'isWindows', 'C:/notes/todo', 'C:/notes/todo'],
  ['Linux x86_64', 'isLinux', '/home/me/projects/', ''],
])('%s', async (platform, flag, path, basename) => {
  vi.resetModules();
  vi.stubGlobal('navigator', { platform });
  const { getPathBasename, isMac, isWindows, isLinux } = await import('./platform.ts');
  expect({ isMac, isWindows, isLinux }).toEqual({
    isMac: false,
    isWindows: false,
    isLinux: false,
    [flag]: true,
  });
  expect(getPathBasename(path)).toBe(basename);
});
