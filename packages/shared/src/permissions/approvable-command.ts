import { resolve } from 'node:path';
import { hidesCommand, parseSimpleCommand, type ShellWord } from './bash/parse.ts';
import { findAction } from './program-actions.ts';
import { expandHome } from './write-paths.ts';

/** The program that a command line runs in the end, and what it gets. */
export interface ApprovableCommand {
  /** "git" for `/usr/bin/git`. A program from elsewhere keeps its path: it only has the same name. */
  name: string;
  /** The name with the words that say what the program does, as they were written: "git commit". */
  action: string;
  /** Nothing but all of the command says it. */
  isWhole: boolean;
  /** The name with all words behind it. */
  line: string;
  /** The words that may be others another time, without messages. */
  others: string[];
  args: string[];
  /** A wrapper raises its rights. */
  isPrivileged: boolean;
  /** The shell makes no other words of it than those that stand there. */
  isLiteral: boolean;
  /** The arguments as the shell reads them, without messages of several lines. */
  words: ShellWord[];
}

type Program = Pick<ApprovableCommand, 'name' | 'args' | 'isPrivileged'>;

const SYSTEM_FOLDER = /^(?:\/usr(?:\/local)?|\/opt\/homebrew)?\/s?bin\/(?=[^/]+$)/;

/** What may be set before a command that was approved without it. Others can make it run something else: `PATH`, `LD_PRELOAD`. */
const HARMLESS_VARIABLE =
  /^(?:(?:NODE|RAILS|RACK|APP|DJANGO|GO|FLASK)_ENV|CI|PORT|DEBUG|VERBOSE|TZ|LANG|LC_[A-Z]+|NO_COLOR|FORCE_COLOR|RUST_BACKTRACE|RUST_LOG)=/;

/** For those that run what a project has installed. */
const IN_PROJECT = { options: /^--(?:frozen|locked|no-sync|active)?$/, operands: /^(?:run|exec)$/ };

/** Programs that run the one named after them, with their options that take no further word. */
const WRAPPERS: Record<string, { options: RegExp; operands?: RegExp }> = {
  sudo: { options: /^-[nEHS]+$/ },
  doas: { options: /^-n$/ },
  env: { options: /^-$/, operands: HARMLESS_VARIABLE },
  timeout: {
    options: /^(?:--foreground|--preserve-status|-v|--(?:signal|kill-after)=\S+)$/,
    operands: /^\d[\d.]*[smhd]?$/,
  },
  nice: { options: /^(?:-n?\d*|--adjustment=\d+)$/, operands: /^\d+$/ },
  nohup: { options: /^$/ },
  command: { options: /^-p$/ },
  stdbuf: { options: /^-[ioe][0L]$/ },
  xargs: { options: /^(?:-[0rtx]+|-[nPL]\d*|--null|--no-run-if-empty)$/, operands: /^\d+$/ },
  'uv run': IN_PROJECT,
  'poetry run': IN_PROJECT,
  'pipenv run': IN_PROJECT,
  'bundle exec': IN_PROJECT,
  'pnpm exec': IN_PROJECT,
  'yarn exec': IN_PROJECT,
};

/** Approved is the script that they run, not the shell. */
const SHELLS: ReadonlySet<string> = new Set(['sh', 'bash', 'zsh', 'dash', 'ksh']);

/**
 * Reads a line that is one simple command, without redirects and with nothing that the shell runs or computes in it.
 * Gives nothing for any other, and for a wrapper whose options are not known: an approval never counts for these.
 * @param folder where it is called. With it, the names of scripts become whole paths.
 */
export function readApprovableCommand(line: string, folder?: string): ApprovableCommand | undefined {
  const command = parseSimpleCommand(line);
  if (!command || command.background || command.redirects.length > 0) return undefined;
  const { words, assignments } = command;
  if (assignments.some(({ word }) => hidesCommand(word))) return undefined;
  if (words.some((word, index) => hidesCommand(word) && !isPlainMessage(words, index))) return undefined;
  if (!assignments.every(({ word }) => HARMLESS_VARIABLE.test(word.text))) return undefined;
  // In quotes, "~" is a name like others.
  const values = words.map(({ text, value }) => (folder && text.startsWith('~') ? expandHome(value) : value));
  const program = values.length > 0 ? unwrap(values, folder) : undefined;
  if (!program) return undefined;
  const start = words.length - program.args.length;
  const { length, isWhole } = findAction(program.name, program.args);
  const action = words.slice(0, start + length);
  // What the shell puts there may be another program, or another thing to do.
  if (words.slice(0, isWhole ? start : action.length).some(({ expansions }) => expansions.length > 0))
    return undefined;
  const toText = (some: ShellWord[]) =>
    [program.name, ...some.slice(start).map(({ text }) => text)].join(' ');
  return {
    ...program,
    action: toText(action),
    isWhole,
    line: toText(words),
    others: words
      .filter((_, index) => index >= action.length && !isMessage(words, index))
      .map(({ value }) => value),
    isLiteral: words.every(isLiteral),
    words: words.filter((_, index) => index >= start && !isPlainMessage(words, index)),
  };
}

/**
 * Tells whether a word is a message of several lines, as agents write it: `git commit -m "$(cat <<'EOF' …)"`. The shell changes
 * nothing in such a text.
 */
function isPlainMessage(words: ShellWord[], index: number): boolean {
  const word = words[index];
  const [expansion, ...others] = word?.expansions ?? [];
  if (!isMessage(words, index)) return false;
  if (!expansion?.quoted || others.length > 0 || word?.text !== `"${expansion.text}"`) return false;
  const [first = '', ...lines] = expansion.text.split('\n');
  const end = /^\$\(cat <<\s*'(\w+)'$/.exec(first)?.[1];
  // Shells differ in which line ends the text when more follows in it.
  const endsAt = end === undefined ? -1 : lines.findIndex((line) => line.trim().startsWith(end));
  return endsAt >= 0 && lines[endsAt] === end && /^\s*\)$/.test(lines.slice(endsAt + 1).join('\n'));
}

function isMessage(words: ShellWord[], index: number): boolean {
  return (
    /^(?:git|gh)$/.test(words[0]?.value ?? '') &&
    /^(?:-\w*[mb]|--(?:message|body))$/.test(words[index - 1]?.value ?? '')
  );
}

/** The "?" of an address finds no files. */
function isLiteral({ value, expansions }: ShellWord): boolean {
  return expansions.every(({ type, quoted }) => quoted || (type === 'Glob' && /^https?:/i.test(value)));
}

function unwrap([path = '', ...args]: string[], folder: string | undefined): Program | undefined {
  const name = path.replace(SYSTEM_FOLDER, '');
  const [script = '-'] = args;
  if (SHELLS.has(name) && !/^[-+]/.test(script)) {
    return { name: `${name} ${toWholePath(script, folder)}`, args: args.slice(1), isPrivileged: false };
  }
  const wrapperName = [name, `${name} ${script}`].find((one) => Object.hasOwn(WRAPPERS, one)) ?? '';
  const wrapper = WRAPPERS[wrapperName];
  if (!wrapper) {
    return { name: name.includes('/') ? toWholePath(name, folder) : name, args, isPrivileged: false };
  }
  const { options, operands } = wrapper;
  const start = args.findIndex((word) => !options.test(word) && !operands?.test(word));
  // An unknown option, or a variable that is set.
  if (start < 0 || /^-|=/.test(args[start] ?? '')) return undefined;
  const inner = unwrap(args.slice(start), folder);
  return inner && { ...inner, isPrivileged: inner.isPrivileged || name === 'sudo' || name === 'doas' };
}

function toWholePath(path: string, folder: string | undefined): string {
  return folder === undefined ? path : resolve(folder, path);
}
