import { enterLinuxSandbox } from './linux-sandbox.ts';
import { enterMacSandbox } from './mac-sandbox.ts';
import type { Entrance, Sandbox } from './sandbox.ts';

export function enterSandbox(sandbox: Sandbox): Entrance {
  return process.platform === 'darwin' ? enterMacSandbox(sandbox) : enterLinuxSandbox(sandbox);
}
