export interface ToolCall {
  name: string;
  input: Record<string, unknown>;
}

/** The tool calls of a turn by id. A result comes with the id alone. */
export class ToolIndex {
  readonly #calls = new Map<string, ToolCall>();

  /** The first input with content stays: a call is seen before its input, and may be seen without it afterwards. */
  register(id: string, name: string, input: Record<string, unknown>): void {
    const known = this.#calls.get(id);
    if (!known || (!hasContent(known.input) && hasContent(input))) this.#calls.set(id, { name, input });
  }

  getEntry(id: string): ToolCall | undefined {
    return this.#calls.get(id);
  }

  getName(id: string): string | undefined {
    return this.#calls.get(id)?.name;
  }

  getInput(id: string): Record<string, unknown> | undefined {
    return this.#calls.get(id)?.input;
  }

  has(id: string): boolean {
    return this.#calls.has(id);
  }

  get size(): number {
    return this.#calls.size;
  }
}

export function hasContent(input: object): boolean {
  return Object.keys(input).length > 0;
}

/** Gives what a call says in one of its fields, which the model may have left empty or filled with something else. */
export function toText(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined;
}
