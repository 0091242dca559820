const MARKDOWN_LINK = /^\[[^\]]+\]\(([^)]+)\)$/;
const IN_BRACKETS = /^<([^>]+)>$/;

/** Gives the recipients that somebody has written into one line. Order and repeats stay. */
export function parseRecipientsList(text: string): string[] {
  return text
    .split(/[,;\r\n]/)
    .map(normalizeRecipientToken)
    .filter(Boolean);
}

/** Gives the bare address of "[ann@example.com](mailto:ann@example.com)" or "<ann@example.com>". */
export function normalizeRecipientToken(text: string): string {
  const token = text.trim();
  const target = (MARKDOWN_LINK.exec(token)?.[1] ?? token).trim().replace(/^mailto:/i, '');
  const address = target.trim();
  return (IN_BRACKETS.exec(address)?.[1] ?? address).trim();
}
