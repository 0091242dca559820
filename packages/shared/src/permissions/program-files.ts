import { readdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { readTextIfThere } from '../files/files.ts';
import { toRealPath } from '../paths/real-path.ts';
import { HIDDEN_VARIABLES } from '../sources/secret-variables.ts';

// Files by which a reading command runs a program: "git status" runs what the settings of a repository name, "bundle list" a
// Gemfile, and "python -m json.tool" a module that lies where it is called. By some, it gives away a secret.

const FILES_THAT_RUN = [
  ...[/^\.git$/, /^head$/],
  ...[/^(?:gemfile|gems\.rb|\.bundle)$/, /\.gemspec$/, /\.pyc?$/],
  ...[/^\.(?:cargo|npmrc|ackrc)$/, /^\.yarnrc(?:\.yml)?$/, /^\.pnpmfile\.[cm]?js$/, /^pnpm-workspace\.yaml$/],
  ...[/^composer\.json$/, /^rust-toolchain(?:\.toml)?$/, /^global\.json$/],
];

/** Tells whether a file, or a folder above it, has one of the names by which programs find what they run. */
export function mayRunWhenRead(path: string): boolean {
  const names = path.toLowerCase().split(/[/\\]/);
  return names.some((name) => FILES_THAT_RUN.some((file) => file.test(name)));
}

/**
 * By a proxy, a stranger gets what the user signs in with, and by a variable whatever it holds. One of these is no secret, and the
 * others are hidden from each command that runs without a question.
 */
const GIVES_AWAY = new RegExp(String.raw`[pP]roxy|\$\{(?!(?:HOME|${HIDDEN_VARIABLES.join('|')})\W)`);

interface Settings {
  /** The programs that look for the file where they are called, and in the folders above. */
  readers: RegExp;
  file: RegExp;
  /** What names a program in it, or sends a secret away. Without this, all of it is a program. */
  naming?: RegExp;
}

/** What may stand before a name in a line is written with ".", which ends there: a megabyte of empty lines would hold up the host. */
const SETTINGS: Settings[] = [
  { readers: /^(?:bundle|bundler)$/, file: /^(?:gemfile|gems\.rb)$/ },
  {
    readers: /^(?:npm|npx|pnpm|pnpx|yarn)$/,
    file: /^\.npmrc$/,
    naming:
      /^(?:(?!\w).)*(?:git|shell|script-shell|editor|viewer|browser|node-options|(?:global-?)?pnpmfile|npm-path)\b/im,
  },
  {
    readers: /^yarn(?:pkg)?$/,
    file: /^\.yarnrc(?:\.yml)?$/,
    naming: /^(?:(?!\S).)*["']?(?:yarn-?path|plugins)\b/im,
  },
  {
    readers: /^(?:npm|npx|pnpm|pnpx|yarn|yarnpkg)$/,
    file: /^(?:\.npmrc|\.yarnrc(?:\.yml)?|pnpm-workspace\.yaml)$/,
    naming: GIVES_AWAY,
  },
  { readers: /^pnp[mx]$/, file: /^\.pnpmfile\.[cm]?js$/ },
  {
    readers: /^pnp[mx]$/,
    file: /^pnpm-workspace\.yaml$/,
    naming:
      /^(?:(?!\S).)*["']?(?:\w*pnpmfile|configDependencies|scriptShell|shell|nodeOptions|npmPath|git)\b/im,
  },
  {
    readers: /^(?:cargo|rustc)$/,
    file: /^rust-toolchain(?:\.toml)?$/,
    naming: /\bpath\b|^(?:(?!\S).)*[./]/m,
  },
  {
    readers: /^cargo$/,
    file: /^\.cargo\/config(?:\.toml)?$/,
    naming: /\b(?:rustc|rustdoc|alias|credential-\w+|include|env)\b/,
  },
  { readers: /^composer$/, file: /^composer\.json$/, naming: /"(?:allow-plugins|scripts)"/ },
  { readers: /^dotnet$/, file: /^global\.json$/, naming: /"paths"/ },
  { readers: /^ack$/, file: /^\.ackrc$/, naming: /--pager/ },
];

/** In a quoted text, they can stand for any character of a name. */
const ESCAPED_CHARACTER = /\\[uUx]/;

/** A file that names a program, as it stands. */
export interface ProgramFile {
  path: string;
  content: string;
}

export function readsProgramFiles(program: string): boolean {
  return SETTINGS.some(({ readers }) => readers.test(program));
}

/** Finds the settings by which a program would run what a folder names, or one above it. The user's own lie in his home. */
export function listProgramFiles(program: string, folder: string): ProgramFile[] {
  const wanted = SETTINGS.filter(({ readers }) => readers.test(program));
  if (wanted.length === 0) return [];
  return listFoldersUp(folder).flatMap((one) =>
    [...listNames(one), ...listNames(join(one, '.cargo')).map((name) => `.cargo/${name}`)].flatMap((name) => {
      const settings = wanted.filter(({ file }) => file.test(name.toLowerCase()));
      if (settings.length === 0) return [];
      const path = join(one, name);
      const content = readText(path);
      const namesProgram =
        ESCAPED_CHARACTER.test(content) || settings.some(({ naming }) => naming?.test(content) ?? true);
      return namesProgram ? [{ path, content }] : [];
    }),
  );
}

export function listNames(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

/** Gives nothing for a folder, nor for a pipe, which might never end. */
export function readText(path: string): string {
  try {
    return readTextIfThere(path) ?? '';
  } catch {
    return '';
  }
}

function listFoldersUp(folder: string): string[] {
  const above = dirname(folder);
  const folders = above === folder ? [folder] : [folder, ...listFoldersUp(above)];
  return folders.filter((one) => one !== homedir() && one !== toRealPath(homedir()));
}
