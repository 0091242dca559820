/** The text of one model response. It waits for what follows, which tells whether it is commentary or the answer. */
export class HeldText {
  #responseId = '';
  /** As the SDK gives it, block by block. */
  #text = '';
  /** The same, as far as it has arrived word by word. */
  #readText = '';

  startResponse(): void {
    this.#readText = '';
  }

  addWords(words: string): void {
    this.#readText += words;
  }

  /** Gives what is still held of an earlier response, whose end has never come. */
  addBlock(responseId: string, text: string): string {
    const isSameResponse = responseId === this.#responseId;
    const earlier = isSameResponse ? '' : this.#text;
    this.#text = isSameResponse ? this.#text + text : text;
    this.#responseId = responseId;
    return earlier;
  }

  take(): string {
    const text = this.#text;
    this.#text = '';
    this.#readText = '';
    return text;
  }

  /** Of a response that has broken off, what people have read stays. */
  takeRest(): string {
    const readText = this.#readText;
    const text = this.take();
    return readText.trim() && readText.startsWith(text) ? readText : text;
  }
}
