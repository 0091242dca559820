import { basename } from 'node:path';
import { listCommands, parseShellCommand, type ShellCommand } from '../bash/parse.ts';
import type { Room } from './room.ts';

type Reach = Room['reach'];

const ALWAYS = /^/;

/** Programs that ask another computer or show the network, and with which arguments they do. All others get no network. */
const ASK_NETWORK: Record<string, RegExp> = {
  ...Object.fromEntries(
    ['ping', 'traceroute', 'tracepath', 'mtr', 'dig', 'nslookup', 'host', 'kubectl']
      .concat('netstat', 'ss', 'ip', 'ifconfig', 'hostname')
      .map((name) => [name, ALWAYS]),
  ),
  npm: /\b(?:v|view|info|show|outdated|audit|search)\b/,
  yarn: /\b(?:info|outdated|audit)\b/,
  pnpm: /\b(?:outdated|audit)\b/,
  pip: /(?:^| )(?:-[ou]|--outdated|--uptodate)\b/,
  pip3: /(?:^| )(?:-[ou]|--outdated|--uptodate)\b/,
  composer: /\boutdated\b|(?:^| )(?:-[loa]|--latest|--available|--all)\b/,
  gem: /\boutdated\b|(?:^| )(?:-[rb]|--remote|--both)\b/,
  bundle: /\boutdated\b/,
  go: /(?:^| )--?(?:u|versions|retracted)\b|@/,
};
/** Those that also ask a service of this computer: Docker, or the one that keeps the keys with which they sign in. */
const ASK_SERVICE: Record<string, RegExp> = {
  docker: ALWAYS,
  'docker-compose': ALWAYS,
  gh: ALWAYS,
  git: /\bls-remote\b|\bremote\b.*\bshow\b/,
};
/** They only work on what they are handed. */
const FILTERS = /^(?:cat|column|cut|grep|head|jq|sort|tail|tr|uniq|wc)$/;

/** Tells whom a command that only reads has to reach for its answer. */
export function findReach(command: string): Reach {
  const parsed = parseShellCommand(command);
  const commands = 'script' in parsed ? listCommands(parsed.script) : [];
  if (commands.some((one) => asks(one, ASK_SERVICE))) {
    // A service does whatever it is told. So it is reached only by a line that says what it means to every shell.
    const isPlain = commands.every(
      (one) => isLiteral(one) && (asks(one, ASK_SERVICE) || FILTERS.test(nameOf(one))),
    );
    return isPlain ? 'services' : 'network';
  }
  return commands.some((one) => asks(one, ASK_NETWORK)) ? 'network' : 'nobody';
}

function asks(command: ShellCommand, programs: Record<string, RegExp>): boolean {
  const args = command.words.slice(1).map(({ value }) => value);
  // Help and versions come with the program.
  if (/^(?:--help|-h)$/.test(args.at(-1) ?? '') || /^(?:--version|-v)$/.test(args[0] ?? '')) return false;
  const name = nameOf(command);
  return Object.hasOwn(programs, name) && programs[name]?.test(args.join(' ')) === true;
}

function nameOf({ words }: ShellCommand): string {
  return basename(words[0]?.value ?? '');
}

/** Plain characters and whole quotes, without anything that a shell replaces. */
const LITERAL_WORD = /^(?:[\w./:@%+,=-]|'[^']*'|"(?:[^"\\$`!]|\\[nt])*")+$/;

function isLiteral({ words, assignments }: ShellCommand): boolean {
  return assignments.length === 0 && words.every(({ text }) => /^[^=]/.test(text) && LITERAL_WORD.test(text));
}
