import { safeStringify } from '@zentrove/core/logging/debug';
import { printable } from '@zentrove/core/logging/printable';
import { isDebugMode } from './run-mode.ts';

type Level = 'error' | 'warn' | 'info' | 'debug';
export type Logger = Record<Level, (...values: unknown[]) => void>;

export const mainLog = createLogger('main');
export const sessionLog = createLogger('session');
export const ipcLog = createLogger('ipc');
export const windowLog = createLogger('window');

function createLogger(scope: string): Logger {
  const write = (level: Level) =>
    isDebugMode ? (...values: unknown[]) => print(level, scope, values) : () => {};
  return { error: write('error'), warn: write('warn'), info: write('info'), debug: write('debug') };
}

function print(level: Level, scope: string, values: unknown[]): void {
  const line = [new Date().toISOString(), level.toUpperCase().padEnd(5), `[${scope}]`, ...values.map(asText)];
  process.stderr.write(`${line.join(' ')}\n`);
}

function asText(value: unknown): string {
  // Indented, so that no error can look like a line of its own.
  if (value instanceof Error) {
    return printable(value.stack ?? value.message, { keepsLines: true }).replaceAll('\n', '\n    ');
  }
  return printable(typeof value === 'object' ? safeStringify(value) : String(value));
}
