import { listCommands, parseShellCommand } from '../../permissions/bash/parse.ts';
import { onlyReads } from '../../permissions/bash/uncertain-words.ts';

/** A command that is held to reading, and where it is called. */
export interface HeldCommand {
  command: string;
  folder: string;
  /** It reaches no other computer. */
  isOffline?: boolean;
}

const COULD_NOT_WRITE = /\bread-only file system\b/i;
const COULD_NOT_ASK = /\bcould not resolve host|\btemporary failure in name resolution\b/i;

/** Keeps which commands seemed to read, were held to it, and wanted more: `cargo tree` loads what is missing, and writes it down. */
export class HeldCommands {
  readonly #running = new Map<string, HeldCommand>();
  readonly #hindered = new Set<string>();

  start(toolUseId: string, held: HeldCommand): void {
    this.#running.set(toolUseId, held);
  }

  /** Takes what the command has printed, and tells whether it wanted more than it may. */
  end(toolUseId: string, output: string): boolean {
    const held = this.#running.get(toolUseId);
    this.#running.delete(toolUseId);
    const isHindered = COULD_NOT_WRITE.test(output) || (held?.isOffline && COULD_NOT_ASK.test(output));
    if (!held || !isHindered || printsFiles(held.command)) return false;
    this.#hindered.add(toKey(held));
    return true;
  }

  wantsMore(held: HeldCommand): boolean {
    return this.#hindered.has(toKey(held));
  }

  /** To be called when it may do all: the next time it may not need that any more. */
  release(held: HeldCommand): void {
    this.#hindered.delete(toKey(held));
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
