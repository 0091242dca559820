import { basename } from 'node:path';
import { listCommands, parseShellCommand, type ShellCommand } from '../bash/parse.ts';
import type { ReadingSandbox } from './shell-mark.ts';

const ALWAYS = /^/;

/** Programs that ask anybody or show the network. They sign in nowhere. */
const ASK_ANYBODY: Record<string, RegExp> = Object.fromEntries(
  ['ping', 'traceroute', 'tracepath', 'mtr', 'dig', 'nslookup', 'host']
    .concat('netstat', 'ss', 'ip', 'ifconfig', 'hostname')
    .map((name) => [name, ALWAYS]),
);
/** Those that may sign in to another computer, and with which arguments they ask it. All others get no network. */
const ASK_ACCOUNT: Record<string, RegExp> = {
  kubectl: ALWAYS,
  // Where its packages for all folders lie, it reads beside its sign-in.
  npm: /\b(?:v|view|info|show|outdated|audit|search|config)\b|(?:^| )(?:-g|--global)\b/,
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
/** What people join to such a call: `cd web && docker ps 2> /dev/null || echo none`. Of `awk`, only plain scripts may run there. */
const COMPANIONS =
  /^(?:awk|cat|cd|column|cut|date|echo|false|git|grep|head|jq|ls|printf|pwd|sed|sort|tail|tr|true|uniq|wc|which)$/;

/** Tells whom a command that only reads has to reach for its answer, and whether it may have to sign in there. */
export function findReach(command: string): Pick<ReadingSandbox, 'reach' | 'signsIn'> {
  const commands = readCommands(command);
  const asksService = commands.some((one) => asks(one, ASK_SERVICE));
  const signsIn = asksService || commands.some((one) => asks(one, ASK_ACCOUNT));
  if (!signsIn) return { reach: commands.some((one) => asks(one, ASK_ANYBODY)) ? 'network' : 'nobody' };
  // A service does whatever it is told, and a key can be printed as well as used. So both are there only for a line that says
  // what it means to every shell.
  const isPlain = commands.every(
    (one) => isLiteral(one) && (asks(one, ASK_SERVICE) || asks(one, ASK_ACCOUNT) || isCompanion(one)),
  );
  return { reach: asksService && isPlain ? 'services' : 'network', signsIn: isPlain };
}

/** Tells whether a plain line asks which programs talk to the net. In a sandbox the system tells that nobody. */
export function asksWhoTalks(command: string): boolean {
  const commands = readCommands(command);
  const asksWho = (one: ShellCommand) =>
    /^(?:ss|netstat)$/.test(nameOf(one)) && one.words.some(({ value }) => /^(?:-\w*p|--p)/.test(value));
  return (
    commands.some(asksWho) && commands.every((one) => isLiteral(one) && (asksWho(one) || isCompanion(one)))
  );
}

function readCommands(command: string): ShellCommand[] {
  const parsed = parseShellCommand(command);
  return 'script' in parsed ? listCommands(parsed.script) : [];
}

/** A search that follows links may come to the keys by any folder. */
function isCompanion(command: ShellCommand): boolean {
  const followsLinks = command.words.some(({ value }) => /^(?:-[a-zA-Z]*R|--der)/.test(value));
  return COMPANIONS.test(nameOf(command)) && !(nameOf(command) === 'grep' && followsLinks);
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

/** Plain characters and whole quotes, without anything that a shell replaces. "gh" has names in braces. */
const LITERAL_WORD = /^(?:[\w./:@%+,=-]|\{(?:owner|repo|branch)\}|'[^']*'|"(?:[^"\\$`!]|\\[\w.|()+?*-])*")+$/;

function isLiteral({ words, redirects, assignments }: ShellCommand): boolean {
  const targets = redirects.map(({ target }) => target?.text ?? '');
  return (
    assignments.length === 0 &&
    [...words.map(({ text }) => text), ...targets].every(
      (text) => /^[^=]/.test(text) && LITERAL_WORD.test(text),
    )
  );
}
