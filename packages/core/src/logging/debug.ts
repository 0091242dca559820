import { printable } from './printable.ts';

// One trace for all shared code, in the host and in windows. It is silent unless asked for.

type Level = 'debug' | 'info' | 'warn' | 'error';
export type ScopedLogger = Record<Level, (message: string, ...values: unknown[]) => void>;

/** What this module uses of its surroundings. A window has no process. */
interface Surroundings {
  process?: { env?: Record<string, string | undefined>; stderr?: { write(text: string): unknown } };
  console: { log(text: string): void };
}

const surroundings = globalThis as unknown as Surroundings;
let isEnabled = surroundings.process?.env?.VORLA_DEBUG === '1';
let keepLine: (line: string) => void = () => {};

/** @param keep takes each line too, for a log that outlives the output */
export function enableDebug(keep = keepLine): void {
  isEnabled = true;
  keepLine = keep;
}

export function isDebugEnabled(): boolean {
  return isEnabled;
}

export function debug(message: string, ...values: unknown[]): void {
  if (isEnabled) write(message, values);
}

export function createLogger(scope: string): ScopedLogger {
  const at =
    (level: Level) =>
    (message: string, ...values: unknown[]) => {
      if (isEnabled) write(`[${scope}] ${level.toUpperCase().padEnd(5)} ${message}`, values);
    };
  return { debug: at('debug'), info: at('info'), warn: at('warn'), error: at('error') };
}

/** Writes any value as JSON, one that holds itself included. */
export function safeStringify(value: unknown): string {
  try {
    return JSON.stringify(value);
  } catch {
    const seen = new WeakSet();
    return JSON.stringify(value, (_key, part: unknown) => {
      if (typeof part === 'bigint') return String(part);
      if (typeof part !== 'object' || part === null) return part;
      if (seen.has(part)) return '[Circular]';
      seen.add(part);
      return part;
    });
  }
}

function write(message: string, values: unknown[]): void {
  // Names, paths and what errors say come from files that anybody may have written.
  const line = printable([new Date().toISOString(), message, ...values.map(asText)].join(' '));
  keepLine(line);
  const { process, console } = surroundings;
  if (process?.stderr) process.stderr.write(`${line}\n`);
  else console.log(line);
}

function asText(value: unknown): string {
  // As JSON an error would lose what it says.
  const isPlain = typeof value !== 'object' || value instanceof Error;
  return isPlain ? String(value) : safeStringify(value);
}
