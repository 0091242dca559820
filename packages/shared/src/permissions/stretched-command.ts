import { homedir } from 'node:os';
import { pathStartsWith } from '../paths/paths.ts';
import { toRealPath } from '../paths/real-path.ts';
import { resolveShellPath } from '../paths/shell-path.ts';
import { type ApprovableCommand, readApprovableCommand } from './approvable-command.ts';
import { findOption } from './bash/options.ts';
import { findInSed } from './bash/sed-use.ts';
import { findUncertainWord } from './bash/uncertain-words.ts';
import { toWordSet } from './bash/word-set.ts';
import type { MainCommand } from './main-command.ts';
import { expandVariables } from './secret-commands.ts';
import { startsByItself } from './self-starting.ts';
import { listInnerPaths } from './session-scripts.ts';

// Programs that people know, and allow for good. With some words they run a text that they are given, or change what others run:
// who allows every "sed" command does not mean `sed '1e rm notes.txt'`.

/** Finds such a word among those after the program's name. */
const PROGRAMS: Record<string, (args: string[]) => string | undefined> = {
  find: (args) => args.find((word) => /^-(?:delete|exec|execdir|ok|okdir|fprint0?|fprintf|fls)$/.test(word)),
  git: findInGit,
  sed: (args) => findInSed(args.flatMap(withoutInPlace)),
  awk: findInAwk,
  gawk: findInAwk,
  tar: ([letters = '', ...args]) => findOption([letters.replace(/^(?!-)/, '-'), ...args], [...TAR_OPTIONS]),
  make: (args) => args.find((word) => /^(?:-E|--ev)|^\w+\W?=.*[;&|<>`$]/s.test(word)),
};

const TAR_OPTIONS = toWordSet(`
  -I -F --checkpoint-action --to-command --use-compress-program --info-script --new-volume-script --rsh-command --rmt-command
`);

/** Of git. None of their options runs anything. */
const PLAIN_SUBCOMMAND = /^(?:add|commit|mv|restore|rm|switch)$/;

/** Tells whether a command has such a word, or may get one from a variable or from the name of a file. */
export function isStretched(program: string, { args, words }: ApprovableCommand): boolean {
  const find = Object.hasOwn(PROGRAMS, program) ? PROGRAMS[program] : undefined;
  if (!find || (program === 'git' && PLAIN_SUBCOMMAND.test(args[0] ?? ''))) return false;
  const name = { text: program, value: program, expansions: [], position: 0 };
  return find(args) !== undefined || findUncertainWord([name, ...words]) !== undefined;
}

/** They write where they are told. */
const WRITERS = toWordSet('find git sed awk gawk tar unzip patch sort tee ln install');

/**
 * Tells whether such a program may write what others follow when they start: `sed -i s/a/b/ ~/.bashrc`, or `tar -xf notes.tar -C ~`. Who
 * works among these files means them.
 */
export function mayWriteSelfStarting({ text, folder }: MainCommand): boolean {
  const { name = '', args = [] } = readApprovableCommand(text, folder) ?? {};
  if (!WRITERS.has(name) || startsByItself(folder)) return false;
  const paths = args.flatMap(listInnerPaths).map((path) => resolveShellPath(folder, expandVariables(path)));
  return paths.some(
    (path) => startsByItself(path) || pathStartsWith(toRealPath(homedir()), toRealPath(path)),
  );
}

const GIT_OPTIONS = toWordSet(
  '--upload-pack --exec --config --template --open-files-in-pager --unsafe-paths',
);
const GIT_LETTERS: Partial<Record<string, string[]>> = { clone: ['-c', '-u'], grep: ['-O'] };

function findInGit([subcommand = '', ...args]: string[]): string | undefined {
  if (/^(?:config|bisect|difftool|mergetool|filter-branch|send-email|instaweb)$/.test(subcommand)) {
    return subcommand;
  }
  if (subcommand === 'submodule') return args.find((word) => word === 'foreach');
  return findOption(args, [...GIT_OPTIONS, ...(GIT_LETTERS[subcommand] ?? [])]);
}

/** To change the files themselves is what people allow. On a Mac, an empty word follows that option. */
function withoutInPlace(word: string): string[] {
  if (word === '' || word.startsWith('--i')) return [];
  const [, others] = /^-([nErsuz]*)[iI]/.exec(word) ?? [];
  if (others === undefined) return [word];
  return others === '' ? [] : [`-${others}`];
}

function findInAwk(args: string[]): string | undefined {
  return args.find(
    (word) =>
      /^-(?:[fEil]|-[feil])|\b(?:system|getline)\b|@\w+\s*\(/.test(word) ||
      word.split(/[;}\n]/).some(printsElsewhere),
  );
}

/** `print > "notes.txt"` or `print | "sh"` */
function printsElsewhere(statement: string): boolean {
  const start = statement.search(/\bprintf?\b/);
  return start >= 0 && /[|>]/.test(statement.slice(start));
}
