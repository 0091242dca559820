const TEXT_ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

// XML has no way to write these, not even as entities.
const FORBIDDEN = /(?![\t\n\r])[\p{Control}\p{Surrogate}\uFFFE\uFFFF]/gu;

export function escapeXmlText(text: string): string {
  return text.replaceAll(FORBIDDEN, '').replaceAll(/[&<>"']/g, (character) => TEXT_ENTITIES[character] ?? '');
}

/** For values in double quotes. */
export function escapeXmlAttr(text: string): string {
  return text.replaceAll(FORBIDDEN, '').replaceAll(/[&<>"]/g, (character) => TEXT_ENTITIES[character] ?? '');
}
