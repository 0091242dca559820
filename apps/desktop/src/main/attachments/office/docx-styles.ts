import { attributeOf, childElements, findAll, valueOf, type XmlElement } from './xml.ts';

/** Where a paragraph stands in a list. A style may say one half of it. */
export interface ListPlace {
  list?: string;
  /** From 0 on. */
  level?: number;
}

export interface ParagraphStyle extends ListPlace {
  /** From 1 on. */
  heading?: number;
}

const HEADING = /^heading(?: ([1-9]))?$/i;
/** A paragraph of the text itself. */
const NO_HEADING = '9';

/** Gives what the styles of a text document say of its paragraphs, by their ids. */
export function readStyles(styles: XmlElement): Map<string, ParagraphStyle> {
  const elements = new Map(
    findAll(styles, 'style').map((style) => [attributeOf(style, 'styleId') ?? '', style]),
  );
  const read = (id: string, followers: string[]): ParagraphStyle => {
    const style = elements.get(id);
    // Nothing keeps styles from being based on each other.
    if (!style || followers.includes(id)) return {};
    const base = valueOf(style, 'basedOn');
    return { ...(base !== undefined && read(base, [...followers, id])), ...readOwn(style) };
  };
  return new Map(Array.from(elements.keys(), (id) => [id, read(id, [])]));
}

function readOwn(style: XmlElement): ParagraphStyle {
  const named = HEADING.exec(valueOf(style, 'name') ?? '');
  const outline = valueOf(style, 'outlineLvl');
  const [properties] = findAll(style, 'pPr');
  return {
    ...(properties && readListPlace(properties)),
    ...(outline !== undefined && { heading: outline === NO_HEADING ? undefined : Number(outline) + 1 }),
    ...(named && { heading: Number(named[1] ?? 1) }),
  };
}

/** @param properties of a paragraph. Beside them may stand those that somebody has changed. */
export function readListPlace(properties: XmlElement): ListPlace {
  const place = childElements(properties).find(({ name }) => name === 'numPr');
  const list = place && valueOf(place, 'numId');
  const level = place && valueOf(place, 'ilvl');
  return { ...(list !== undefined && { list }), ...(level !== undefined && { level: Number(level) }) };
}
