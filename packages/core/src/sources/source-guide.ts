/** What `guide.md` tells the agent about a source: the whole text, and the sections that the app knows. */
export interface SourceGuide {
  raw: string;
  scope?: string;
  guidelines?: string;
  context?: string;
  apiNotes?: string;
  /** The JSON block of the section "Cache". */
  cache?: unknown;
}

const SECTION = /^## (Scope|Guidelines|Context|API Notes|Cache)(?=\n)([^]*?)(?=\n## |$(?![^]))/gim;

export function parseGuideMarkdown(raw: string): SourceGuide {
  const guide: SourceGuide = { raw };
  for (const [, heading = '', content = ''] of raw.matchAll(SECTION)) {
    const text = content.trim();
    const name = heading.toLowerCase();
    if (name === 'scope' || name === 'guidelines' || name === 'context') guide[name] = text;
    else if (name === 'api notes') guide.apiNotes = text;
    else guide.cache = readJsonBlock(text) ?? guide.cache;
  }
  return guide;
}

function readJsonBlock(text: string): unknown {
  const json = /```json\n([^]*?)\n```/.exec(text)?.[1];
  try {
    return json === undefined ? undefined : JSON.parse(json);
  } catch {
    return undefined;
  }
}
