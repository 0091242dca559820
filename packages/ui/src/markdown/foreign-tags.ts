import { escapeMarkup } from '../code/escape-markup.ts';

/** The elements that markdown may draw. They show text, and none of them loads, runs or sends anything. */
export const DRAWN_TAGS: ReadonlySet<string> = new Set(
  (
    'a abbr b bdi bdo big blockquote br caption cite code col colgroup dd del details dfn div dl dt em figcaption ' +
    'figure h1 h2 h3 h4 h5 h6 hr i img input ins kbd li mark ol p pre q rp rt ruby s samp section small span strike ' +
    'strong sub summary sup table tbody td tfoot th thead time tr tt u ul var wbr'
  ).split(' '),
);

/** Tags that say nothing to the reader: only what they hold is shown. */
const SILENT_TAGS = new Set('center font markdown picture source'.split(' '));

/** Quotes that hold a "<" are left to the clean-up of the tree, and a name has an end, so that no text takes long to search. */
const TAG = /<\/?([a-z][^\s<>/]{0,50})(?:"[^"<]*"|'[^'<]*'|[^"'<>])*>/gi;

/**
 * Turns every other tag into the text that was written: who forgets the backticks around <form> or Promise<void> still
 * reads the name, and loses nothing that stands behind it.
 */
export function showForeignTags(html: string): string {
  if (isSource(html)) return showAsText(html);
  return html.replaceAll(TAG, (tag, name: string) => {
    const lowerCased = name.toLowerCase();
    if (DRAWN_TAGS.has(lowerCased)) return tag;
    if (SILENT_TAGS.has(lowerCased)) return '';
    return showAsText(tag);
  });
}

function showAsText(html: string): string {
  return `<span class=${FOREIGN_TAG_CLASS}>${escapeMarkup(html)}</span>`;
}

export const FOREIGN_TAG_CLASS = 'foreign-tag';

/** What these hold is no text for the reader, so a block of it is shown as code. */
export function isSource(html: string): boolean {
  return /^\s*<(?:(?:script|style|textarea|svg|math)\b|\?|!\[|![a-z])/i.test(html);
}

const ENDS: [start: RegExp, end: RegExp][] = [
  [/^\s*<!--/, /-->/],
  [/^\s*<!\[CDATA\[/, /\]\]>/],
  [/^\s*<\?/, /\?>/],
  [/^\s*<(?:pre|script|style|textarea)\b/i, /<\/(?:pre|script|style|textarea)>/i],
];

/** A block of these goes on to the end of the text if nothing ends it. */
export function hasNoEnd(html: string): boolean {
  return ENDS.some(([start, end]) => start.test(html) && !end.test(html));
}
