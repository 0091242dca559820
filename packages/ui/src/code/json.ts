declare global {
  interface JSON {
    /** Gives what `JSON.stringify` writes as it is. */
    rawJSON(text: string): object;
  }
}

/** Reads JSON. Whole numbers too large for the language, such as ids, come as a `bigint` and lose nothing. */
export function parseJson(text: string): unknown {
  // Looking at each value takes ten times as long as reading it.
  if (!/\d{16}/.test(text)) return JSON.parse(text);
  return JSON.parse(text, (_key, value: unknown, context?: { source?: string }) => {
    const source = context?.source ?? '';
    const isRounded = typeof value === 'number' && !Number.isSafeInteger(value) && /^-?\d+$/.test(source);
    return isRounded ? BigInt(source) : value;
  });
}

/** As `parseJson`, but gives nothing for a text that is no JSON. */
export function readJson(text: string): unknown {
  try {
    return parseJson(text);
  } catch {
    return undefined;
  }
}

/** Writes what `parseJson` gives. */
export function writeJson(value: unknown, indent?: number): string {
  return JSON.stringify(
    value,
    (_key, inner: unknown) => (typeof inner === 'bigint' ? JSON.rawJSON(String(inner)) : inner),
    indent,
  );
}

/** Opens the JSON that stands inside of texts, as the results of tools often carry it. */
export function deepParseJson(value: unknown): unknown {
  if (typeof value === 'string') {
    if (!/^\s*(?:\{[^]*\}|\[[^]*\])\s*$/.test(value)) return value;
    try {
      return deepParseJson(parseJson(value));
    } catch {
      return value;
    }
  }
  if (Array.isArray(value)) return value.map(deepParseJson);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, deepParseJson(inner)]));
}
