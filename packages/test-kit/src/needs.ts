import { spawnSync } from 'node:child_process';

declare module 'vitest' {
  interface TaskMeta {
    /** Why a test is passed over. */
    reason?: string;
    isForOtherSystem?: boolean;
  }
}

const isSystem: Record<string, boolean> = {
  Linux: process.platform === 'linux',
  'Linux or macOS': process.platform !== 'win32',
  Windows: process.platform === 'win32',
};

/**
 * Passes a test or a group over where its system or a program is missing. `npm test` says so at its end.
 *
 *     test('…', needs('Linux', 'python3'), () => {
 *
 * What takes more to find out is told in the test itself: `skip(!hasIpv6, 'needs IPv6')`.
 */
export function needs(...names: string[]) {
  const system = names.find((name) => isSystem[name] === false);
  const missing = system ? [system] : names.filter((name) => !(name in isSystem) && !isInstalled(name));
  if (missing.length === 0) return {};
  return {
    skip: true,
    meta: { reason: `needs ${missing.join(' and ')}`, isForOtherSystem: system !== undefined },
  };
}

function isInstalled(program: string): boolean {
  return !spawnSync(program, ['--version'], { stdio: 'ignore' }).error;
}
