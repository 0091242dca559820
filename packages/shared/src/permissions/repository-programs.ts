import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { toRealPath } from '../paths/real-path.ts';

/** Settings that name a program for commands that only read. Git writes names in lower case but for their middle part. */
const NAMES_PROGRAM = toPattern(
  String.raw`core\.fsmonitor`,
  String.raw`diff\.(?:external|.+\.(?:command|textconv))`,
  String.raw`filter\..+\.(?:clean|process)`,
  String.raw`gpg\.(?:.+\.)?program`,
  // Git versions differ in which of them they have. Where one is missing, its name is free for an alias.
  String.raw`alias\.(?:history|whatchanged)`,
);
/** Those for commands that ask another computer. */
const NAMES_NET_PROGRAM = toPattern(
  String.raw`core\.(?:sshcommand|gitproxy|askpass)`,
  String.raw`credential\.(?:.+\.)?helper`,
  String.raw`remote\..+\.(?:uploadpack|vcs)`,
  String.raw`protocol\.(?:.+\.)?allow`,
);
/** A repository that is not all there fetches what a command wants to read. */
const IS_PARTIAL = toPattern(String.raw`remote\..+\.promisor`, String.raw`extensions\.partialclone`);
/** Git watches files by itself, and its extension for large files writes these into many repositories. */
const HARMLESS_VALUE = /^(?:|true|false|yes|no|on|off|[01]|git-lfs (?:clean -- %f|filter-process))$/i;

/**
 * Names what "git status" and its like would run of the repository to which a folder belongs, and of those in it: its own
 * settings and hooks, which come with a folder that somebody has sent.
 */
export async function findRepositoryProgram(start: string, asksNet: boolean): Promise<string | undefined> {
  const folders = new Set([toRealPath(start)]);
  // The loop also reaches what it adds on the way.
  for (const folder of folders) {
    const program = (await findInSettings(folder, asksNet)) ?? (await findHook(folder));
    if (program !== undefined) return program;
    for (const inner of await listInnerRepositories(folder)) folders.add(toRealPath(inner));
  }
  return undefined;
}

async function findInSettings(folder: string, asksNet: boolean): Promise<string | undefined> {
  const settings = await listOwnSettings(folder);
  const mayAskNet = asksNet || settings.some(({ name }) => IS_PARTIAL.test(name));
  const found = settings.find(
    ({ name, value }) =>
      !HARMLESS_VALUE.test(value) &&
      (NAMES_PROGRAM.test(name) || (mayAskNet && NAMES_NET_PROGRAM.test(name))),
  );
  return found && `${found.name} = ${found.value}`;
}

/** The one that runs when a command renews what Git knows of the files. */
async function findHook(folder: string): Promise<string | undefined> {
  const path = (await git(folder, 'rev-parse', '--git-path', 'hooks/post-index-change')).trimEnd();
  return path && existsSync(resolve(folder, path)) ? resolve(folder, path) : undefined;
}

async function listInnerRepositories(folder: string): Promise<string[]> {
  const top = (await git(folder, 'rev-parse', '--show-toplevel')).trimEnd();
  if (!top) return [];
  const entries = (await git(folder, 'ls-files', '--stage', '-z', '--full-name', ':/')).split('\0');
  return (
    entries
      .filter((entry) => entry.startsWith('160000 '))
      .map((entry) => join(top, entry.slice(entry.indexOf('\t') + 1)))
      // Without a repository of its own, a folder belongs to this one.
      .filter((inner) => existsSync(join(inner, '.git')))
  );
}

async function listOwnSettings(folder: string): Promise<{ name: string; value: string }[]> {
  const parts = (await git(folder, 'config', '--list', '-z', '--show-scope')).split('\0');
  return parts.flatMap((part, index) => {
    if (index % 2 === 0 || !/^(?:local|worktree)$/.test(parts[index - 1] ?? '')) return [];
    const [name = '', ...lines] = part.split('\n');
    return { name, value: lines.join('\n') };
  });
}

function toPattern(...names: string[]): RegExp {
  return new RegExp(`^(?:${names.join('|')})$`, 's');
}

/** Gives nothing where there is no repository, or no Git. Windows would first look for Git in the folder where it starts. */
async function git(folder: string, ...args: string[]): Promise<string> {
  const command = ['-C', folder, '-c', 'core.fsmonitor=false', ...args];
  return promisify(execFile)('git', command, { maxBuffer: Infinity, windowsHide: true }).then(
    ({ stdout }) => stdout,
    () => '',
  );
}
