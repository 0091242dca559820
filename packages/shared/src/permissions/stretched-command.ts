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
  tar: ([letters = '', ...args]) =>
    findOption([letters.replace(/^(?!-)/, '-'), ...args], [...TAR_OPTIONS]) ??
    args.find((word) => ON_ANOTHER_COMPUTER.test(word)),
  make: (args) => args.find((word) => /^(?:-E|--ev)|^\w+\W?=.*[;&|<>`$]/s.test(word)),
  sqlite3: (args) =>
    args.find(
      (word) => (RUNS_IN_SQLITE.test(word) && !SHOWS_IN_SQLITE.test(word)) || DELETES_IN_SQL.test(word),
    ),
  gcc: findInCompiler,
  'g++': findInCompiler,
  cc: findInCompiler,
  'c++': findInCompiler,
  clang: findInCompiler,
  'clang++': findInCompiler,
};

/** Options with which others run what they are told, or send away what they print. Some take them cut short. */
const TELLING_OPTIONS: Record<string, RegExp> = {
  npm: /^--(?:node-o|scr|package(?:=|$))/,
  cargo: /^--config/,
  go: /^--?(?:exec|toolexec|vettool)\b|-extld/,
  pytest: /^--pastebin/,
  sort: /^--com/,
};

const TAR_OPTIONS = toWordSet(`
  -I -F --checkpoint-action --to-command --use-compress-program --info-script --new-volume-script --rsh-command --rmt-command
`);

/** An archive of that name is sent there. */
const ON_ANOTHER_COMPUTER = /^(?:-\w*f|--file=)?[\w.@-]+:/;

/** Its own commands begin with a dot. Some functions of SQL run a program too, or read and write any file. */
const RUNS_IN_SQLITE =
  /^\s*\.(?!\.?\/)|^--?(?:A|init)|\b(?:load_extension|edit|readfile|writefile|fsdir|attach)\b|\bvacuum\b.*\binto\b/is;
const SHOWS_IN_SQLITE =
  /^\.(?:changes|databases|dump|explain|fullschema|headers?|help|import|indexes|mode|schema|separator|show|tables|timer|width)\b[^|\\]*$/;
const DELETES_IN_SQL = /(?:^|;)\s*(?:drop|delete)\s/i;

/** What compilers are told most often. Any other option may name a program or a plugin, and a file may hold such options. */
const COMPILES = new RegExp(
  `^(?:${[
    String.raw`[^-@].*|-(?:[CEPScgsvw]|[DILOUlox].*|g[\w-]+|M\w*|std=.*)?`,
    String.raw`-(?:f(?!.*(?:plugin|ld|offload))|m(?!llvm)|W(?![alp],)|pedantic|static).*`,
    String.raw`-(?:ansi|include|iquote|isystem|pipe|pthread|rdynamic|shared)`,
  ].join('|')})?$`,
  's',
);

function findInCompiler(args: string[]): string | undefined {
  return args.find((word) => !COMPILES.test(word));
}

/** Of git. None of their options runs anything. */
const PLAIN_SUBCOMMAND = /^(?:add|commit|mv|restore|rm)$/;

/** Tells whether a command has such a word, or may get one from a variable or from the name of a file. */
export function isStretched(program: string, { args, words }: ApprovableCommand): boolean {
  const options = Object.hasOwn(TELLING_OPTIONS, program) ? TELLING_OPTIONS[program] : undefined;
  const telling = options ? args.findIndex((word) => word === '--' || options.test(word)) : -1;
  if (telling >= 0 && args[telling] !== '--') return true;
  const withoutVersion = program.replace(/-\d+$/, '');
  const find = Object.hasOwn(PROGRAMS, withoutVersion) ? PROGRAMS[withoutVersion] : undefined;
  if (!find || (program === 'git' && PLAIN_SUBCOMMAND.test(args[0] ?? ''))) return false;
  const name = { text: program, value: program, expansions: [], position: 0 };
  return find(args) !== undefined || findUncertainWord([name, ...words]) !== undefined;
}

/** They write where they are told. */
const WRITERS = toWordSet(
  'find git sed awk gawk tar unzip patch sort tee ln install sqlite3 gcc g++ cc c++ clang clang++',
);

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
/** With some, what has been worked on is gone. */
const GIT_LETTERS: Partial<Record<string, string[]>> = {
  clone: ['-c', '-u'],
  grep: ['-O'],
  branch: ['-d', '-D', '-f', '-M', '-C', '--delete', '--force'],
  tag: ['-d', '-f', '--delete', '--force'],
  switch: ['-f', '-C', '--force', '--force-create', '--discard-changes'],
};

/** Others run what they are given, as `bisect` does, or are known to few. And a name of the user's own may stand for `push`. */
const GIT_ACTIONS = toWordSet(`
  add am apply archive blame branch bundle cherry-pick clean clone commit describe diff fetch format-patch gc grep init lfs log ls-files
  merge mv notes pull remote restore revert rm show sparse-checkout stash status submodule switch tag worktree
`);

function findInGit([subcommand = '', ...args]: string[]): string | undefined {
  if (subcommand && !GIT_ACTIONS.has(subcommand)) return subcommand;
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
