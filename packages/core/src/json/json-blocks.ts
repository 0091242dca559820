import { isRecord } from './is-record.ts';

/** An object that a message holds, with its place in the text. A fence around it belongs to the place. */
export interface JsonBlock {
  value: Record<string, unknown>;
  start: number;
  end: number;
}

const FENCE = '```';
/** Models forget the name of the language at times. */
const OPENING = /```(?:json|(?=\s*\{))/gi;

/** Gives the objects that stand in fences of JSON. In a text without any, it may be one between the outermost braces. */
export function findJsonObjects(text: string): JsonBlock[] {
  const blocks = findFenced(text);
  if (blocks.length > 0) return blocks;
  const start = text.indexOf('{');
  const end = text.lastIndexOf('}') + 1;
  const value = start === -1 ? undefined : parseRecord(text.slice(start, end));
  return value ? [{ value, start, end }] : [];
}

/** Gives nothing for what is no JSON, or no object. */
export function parseRecord(text: string): Record<string, unknown> | undefined {
  try {
    const parsed: unknown = JSON.parse(text);
    return isRecord(parsed) ? parsed : undefined;
  } catch {
    return undefined;
  }
}

function findFenced(text: string): JsonBlock[] {
  const blocks: JsonBlock[] = [];
  let end = 0;
  for (const { index: start, 0: opening } of text.matchAll(OPENING)) {
    if (start < end) continue;
    const close = text.indexOf(FENCE, start + opening.length);
    if (close === -1) break;
    end = close + FENCE.length;
    const value = parseRecord(text.slice(start + opening.length, close));
    if (value) blocks.push({ value, start, end });
  }
  return blocks;
}
