import { parseJson } from '../code/json.ts';

/** Gives nothing for a text that is no JSON. */
export function readJson(text: string): unknown {
  try {
    return parseJson(text);
  } catch {
    return undefined;
  }
}
