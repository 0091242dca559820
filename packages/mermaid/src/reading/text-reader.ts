import { unreadableLine } from './unreadable-line.ts';

/** Reads a text from its beginning to its end. Nothing is passed over: what nobody takes can only be refused. */
export class TextReader {
  readonly #text: string;
  #at = 0;

  constructor(text: string) {
    this.#text = text;
  }

  get isAtEnd(): boolean {
    return this.#at === this.#text.length;
  }

  /** Takes what stands next, if it has this form. The pattern is sticky. */
  take(pattern: RegExp): RegExpExecArray | undefined {
    pattern.lastIndex = this.#at;
    const match = pattern.exec(this.#text);
    if (match) this.#at = pattern.lastIndex;
    return match ?? undefined;
  }

  /** Names the line in which reading came to a halt. */
  refuse(): never {
    const start = this.#text.lastIndexOf('\n', this.#at - 1) + 1;
    const [line = ''] = this.#text.slice(start).split('\n', 1);
    throw unreadableLine(line);
  }
}
