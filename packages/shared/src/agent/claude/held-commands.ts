import { listCommands, parseShellCommand } from '../../permissions/bash/parse.ts';
import { onlyReads } from '../../permissions/bash/uncertain-words.ts';

/** A command that is held to reading, and where it is called. */
export interface HeldCommand {
  command: string;
  folder: string;
}

/** Keeps which commands seemed to read, were held to it, and wanted to write: `cargo tree` makes a file that is missing. */
export class HeldCommands {
  readonly #running = new Map<string, HeldCommand>();
  readonly #writing = new Set<string>();

  start(toolUseId: string, held: HeldCommand): void {
    this.#running.set(toolUseId, held);
  }

  /** Takes what the command has printed, and tells whether it wanted to write. */
  end(toolUseId: string, output: string): boolean {
    const held = this.#running.get(toolUseId);
    this.#running.delete(toolUseId);
    if (!held || !/\bread-only file system\b/i.test(output) || printsFiles(held.command)) return false;
    this.#writing.add(toKey(held));
    return true;
  }

  wantsToWrite(held: HeldCommand): boolean {
    return this.#writing.has(toKey(held));
  }

  /** To be called when it may write: the next time it may have nothing to write any more. */
  release(held: HeldCommand): void {
    this.#writing.delete(toKey(held));
  }
}

/** The words may stand in a file that `cat` and its like have shown. */
function printsFiles(command: string): boolean {
  const parsed = parseShellCommand(command);
  return (
    'script' in parsed && listCommands(parsed.script).every(({ words }) => onlyReads(words[0]?.value ?? ''))
  );
}

function toKey({ command, folder }: HeldCommand): string {
  return JSON.stringify([command.trim(), folder]);
}
