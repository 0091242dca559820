import { attributeOf, findAll, valueOf, type XmlElement } from './xml.ts';

const LINK = /^\s*HYPERLINK\s+"([^"]+)"(?:\s+\\l\s+"([^"]+)")?/;

interface Field {
  settings: XmlElement;
  instruction: string;
  /** What follows came out of it. */
  hasResult: boolean;
}

/** Follows what Word computes, such as links and page numbers. How to compute it lies in the text, before what came out. */
export class Fields {
  /** One may lie within another. */
  #open: Field[] = [];

  get areShown(): boolean {
    return this.#open.every(({ hasResult }) => hasResult);
  }

  get link(): string | undefined {
    const [, page, place] =
      this.#open.map(({ instruction }) => LINK.exec(instruction)).findLast(Boolean) ?? [];
    return page && (place ? `${page}#${place}` : page);
  }

  instruct(text: string): void {
    const field = this.#open.at(-1);
    if (field && !field.hasResult) field.instruction += text;
  }

  /** Takes the sign that begins, divides or ends a field, and gives what is shown of one without a text of its own. */
  pass(sign: XmlElement): string {
    const type = attributeOf(sign, 'fldCharType');
    if (type === 'begin') this.#open.push({ settings: sign, instruction: '', hasResult: false });
    const field = this.#open.at(-1);
    if (type === 'separate' && field) field.hasResult = true;
    if (type !== 'end' || !field) return '';
    this.#open.pop();
    return describeField(field);
  }

  /** One that never has a result would hide the rest of the document. */
  endParagraph(): void {
    this.#open = this.#open.filter(({ hasResult }) => hasResult);
  }
}

function describeField({ settings, instruction }: Field): string {
  const [, kind, rest = ''] = /^\s*(\w+)([^]*)$/.exec(instruction) ?? [];
  if (kind === 'FORMCHECKBOX') {
    const [box] = [...findAll(settings, 'checked'), ...findAll(settings, 'default')];
    return box && !/^(?:0|false)$/.test(attributeOf(box, 'val') ?? '') ? '☒' : '☐';
  }
  if (kind === 'FORMDROPDOWN') {
    const chosen = Number(valueOf(settings, 'result') ?? valueOf(settings, 'default') ?? 0);
    const entry = findAll(settings, 'listEntry')[chosen];
    return (entry && attributeOf(entry, 'val')) ?? '';
  }
  // A formula of older programs, such as "\f(1,2)" for a half.
  return kind === 'EQ' ? rest.trim() : '';
}
