import { parse } from 'yaml';
import { isRecord } from './is-record.ts';

/** Gives nothing for what is broken, or no names with their values. An empty text has none of them. */
export function parseYamlRecord(text: string): Record<string, unknown> | undefined {
  try {
    const parsed: unknown = parse(text, { logLevel: 'error' }) ?? {};
    return isRecord(parsed) ? parsed : undefined;
  } catch {
    return undefined;
  }
}
