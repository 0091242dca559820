import { dropHiddenLetters } from '@zentrove/core/text/hidden-letters';
import { findBadges, type Mentionable } from '../../mentions/find-badges.ts';
import { escapeHTML, renderBadgeHTML } from './badges.ts';

// The text is what counts. The field shows it as text, line breaks and badges, with an invisible space beside each badge in
// which the caret can stand. The browser changes the field while somebody types, and the text is read back from it.

/** A zero-width space. It is never part of the text. */
export const CARET_PLACE = '\u200B';

/** Gives a text from outside as the field can hold it. The page drops a null character, and each place behind it would be wrong. */
export function cleanText(text: string): string {
  return dropHiddenLetters(text.replaceAll(/\r\n?/g, '\n').replaceAll(/[\u200B\0]/g, ''));
}

export function textToHTML(text: string, mentionable: Mentionable): string {
  const toHTML = (part: string) => escapeHTML(part).replaceAll('\n', '<br>');
  let html = '';
  let end = 0;
  for (const match of findBadges(text, mentionable)) {
    html += toHTML(text.slice(end, match.startIndex));
    if (match.startIndex === 0 || text[match.startIndex - 1] === '\n') html += CARET_PLACE;
    html += renderBadgeHTML(match, mentionable) + CARET_PLACE;
    end = match.startIndex + match.fullMatch.length;
  }
  return html + toHTML(text.slice(end));
}

/** Changes only what differs. Tells whether anything did: then the caret has to be placed again. */
export function showHTML(field: HTMLElement, html: string): boolean {
  const template = document.createElement('template');
  // A break at the very end opens no line, so the last line needs one more when it is empty.
  template.innerHTML = html === '' || html.endsWith('<br>') ? `${html}<br>` : html;
  const wanted = [...template.content.childNodes];
  const shown = [...field.childNodes];
  const shorter = Math.min(wanted.length, shown.length);
  let start = 0;
  while (start < shorter && wanted[start]?.isEqualNode(shown[start] ?? null)) start += 1;
  if (start === shorter && wanted.length === shown.length) return false;
  let end = 0;
  while (end < shorter - start && wanted.at(-1 - end)?.isEqualNode(shown.at(-1 - end) ?? null)) end += 1;

  const old = shown.slice(start, shown.length - end);
  const next = shown[shown.length - end] ?? null;
  // A badge that moves stays the same element, and its icon is not loaded again.
  const badges = old.filter(isBadge);
  for (const node of old) node.remove();
  for (const node of wanted.slice(start, wanted.length - end)) {
    const index = isBadge(node) ? badges.findIndex((badge) => badge.isEqualNode(node)) : -1;
    const [badge] = index < 0 ? [] : badges.splice(index, 1);
    field.insertBefore(badge ?? node, next);
  }
  return true;
}

export function isBadge(node: Node): node is HTMLElement {
  return node instanceof HTMLElement && node.dataset.mention === 'true';
}

/** Tells whether the caret can stand on both sides of each badge. What the browser deletes may take such a place along. */
export function hasCaretPlaces(field: HTMLElement): boolean {
  return Array.from(field.children)
    .filter(isBadge)
    .every(
      ({ previousSibling, nextSibling }) =>
        previousSibling instanceof Text &&
        nextSibling instanceof Text &&
        nextSibling.data.startsWith(CARET_PLACE),
    );
}

/** A place in the page, as ranges and selections give it. */
export interface Point {
  node: Node;
  offset: number;
}

export function getTextFromElement(field: HTMLElement): string {
  // The last break is there so that the line before it can be seen.
  return readContent(field).replace(/\n$/, '').replaceAll(CARET_PLACE, '');
}

/** Gives the place in the text. One inside of a badge counts as behind it. */
export function getTextOffset(field: HTMLElement, point: Point): number {
  return readContent(field, point).replaceAll(CARET_PLACE, '').length;
}

function readContent(field: HTMLElement, end?: Point): string {
  let text = '';
  /** Tells whether the end has come. */
  const readChildren = (parent: Node): boolean => {
    const last = parent === end?.node ? parent.childNodes[end.offset] : undefined;
    for (let node = parent.firstChild; node && node !== last; node = node.nextSibling) {
      if (node instanceof Text) {
        text += node === end?.node ? node.data.slice(0, end.offset) : node.data;
      } else if (isBadge(node)) {
        text += node.dataset.mentionText ?? '';
      } else if (node.nodeName === 'BR') {
        text += '\n';
      } else {
        if (
          isBlock(node) &&
          !(parent === field && standsBeforeBadge(node)) &&
          /[^\n\u200B]\u200B*$/.test(text)
        ) {
          text += '\n';
        }
        if (readChildren(node)) return true;
      }
      if (end && node.contains(end.node)) return true;
    }
    return parent === end?.node;
  };
  readChildren(field);
  return text;
}

const isBlock = (node: Node) => node.nodeName === 'DIV' || node.nodeName === 'P';

/** What is typed in front of a badge at the start of the field may be wrapped in a block, and is no line of its own. */
function standsBeforeBadge(node: Node): boolean {
  let next = node.nextSibling;
  while (next instanceof Text && next.data.replaceAll(CARET_PLACE, '') === '') next = next.nextSibling;
  return next !== null && isBadge(next);
}
