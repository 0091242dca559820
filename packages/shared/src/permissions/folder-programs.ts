import { readdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { listCommands, parseShellCommand, type ShellCommand, type ShellWord } from './bash/parse.ts';
import { findRepositoryProgram } from './repository-programs.ts';

/** What Python loads for "-m json.tool", first of all from the folder in which it is called. */
const PYTHON_MODULE = new RegExp(
  String.raw`^(?:${[
    ...['json', 'argparse', 'gettext', 'locale', 'runpy', 'pkgutil', 'importlib', 're', 'enum', 'functools'],
    ...[
      'collections',
      'contextlib',
      'types',
      'typing',
      'operator',
      'keyword',
      'reprlib',
      'copyreg',
      'string',
    ],
    ...[
      'pathlib',
      'fnmatch',
      'ntpath',
      'urllib',
      'ipaddress',
      'errno',
      'math',
      'struct',
      'shutil',
      'textwrap',
    ],
    ...[
      'warnings',
      'itertools',
      'threading',
      'weakref',
      'bisect',
      'random',
      'zlib',
      'bz2',
      'lzma',
      'tempfile',
    ],
    ...['inspect', 'dataclasses', 'token', 'tokenize', 'ast', 'dis', 'opcode', 'linecache', 'traceback'],
    ...['os', 'io', 'stat', 'codecs', 'zipimport', '_\\w+'],
  ].join('|')})(?:\.(?:pyc?|pyd|.*so))?$`,
);

/**
 * Names what a command that only reads would run of the folder in which it is called. Whoever has sent a folder may have
 * put it there.
 */
export async function findFolderProgram(command: string, folder: string): Promise<string | undefined> {
  const parsed = parseShellCommand(command);
  const commands = 'script' in parsed ? listCommands(parsed.script) : [];
  const isCalled = (name: RegExp) =>
    commands.some(({ words }) => words.some(({ value }) => name.test(value)));
  const callsGit = isCalled(GIT);
  const callsPython = isCalled(/^json\.tool$/);
  if (!callsGit && !callsPython) return undefined;
  const asksNet = isCalled(/^(?:ls-remote|remote)$/);
  const folders = listFolders(commands, folder);
  if (!folders) return 'whatever lies in a folder that only the shell knows';
  for (const one of folders) {
    const module = callsPython && listNames(one).find((name) => PYTHON_MODULE.test(name));
    if (module) return join(one, module);
    const program = callsGit && (await findRepositoryProgram(one, asksNet));
    if (program) return program;
  }
  return undefined;
}

const GIT = /(?:^|\/)git(?:\.exe)?$/i;

/** Gives each folder in which one of the commands may work, and nothing when one of them cannot be known. */
function listFolders(commands: ShellCommand[], start: string): string[] | undefined {
  const folders = new Set([start]);
  for (const { value, expansions } of commands.flatMap(listTargets)) {
    // "-" is the folder before, and "~ada" somebody's home.
    if (expansions.length > 0 || /^(?:-$|~[^/])/.test(value)) return undefined;
    const path = value.replace(/^~/, homedir());
    for (const folder of [...folders]) folders.add(resolve(folder, path));
  }
  return [...folders];
}

type Target = Pick<ShellWord, 'value' | 'expansions'>;

/** Gives the words by which a command goes to another folder. */
function listTargets({ words }: ShellCommand): Target[] {
  const [name, ...args] = words;
  if (name && /^(?:cd|pushd)$/.test(name.value)) {
    const targets = args.filter(({ value }) => !/^-./.test(value));
    return targets.length > 0 ? targets : [{ value: '~', expansions: [] }];
  }
  if (!words.some(({ value }) => GIT.test(value))) return [];
  return words.flatMap(({ value, expansions }, index) => {
    if (/^(?:-C|--git-dir|--work-tree)$/.test(words[index - 1]?.value ?? '')) return { value, expansions };
    const folder = /^--(?:git-dir|work-tree)=(.*)$/s.exec(value)?.[1];
    return folder === undefined ? [] : { value: folder, expansions };
  });
}

function listNames(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}
