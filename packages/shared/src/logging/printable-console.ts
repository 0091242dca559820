import { format } from 'node:util';
import { printable } from '@zentrove/core/logging/printable';

/**
 * Lets no warning of this process control the terminal: names, paths and what errors say come from files that anybody may
 * have written. Called once, at the start.
 */
export function makeConsolePrintable(): void {
  for (const level of ['debug', 'error', 'info', 'log', 'warn'] as const) {
    const write = console[level];
    console[level] = (...values) => write('%s', printable(format(...values), { keepsLines: true }));
  }
}
