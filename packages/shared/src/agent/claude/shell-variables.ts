import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { readTextIfThere } from '../../files/files.ts';
import { parseSimpleCommand } from '../../permissions/bash/parse.ts';
import { unwrapCommand } from '../../permissions/bash/wrappers.ts';
import { HIDDEN_VARIABLES } from '../../sources/secret-variables.ts';

interface SignIn {
  variables: string[];
  /** With such a word the program shows its token, or sends it elsewhere. */
  givesAway: RegExp;
}

/** Programs that cannot answer without the token that the user has given them. */
const SIGN_INS = new Map<string | undefined, SignIn>([
  // "--jq" knows the variables as "env".
  ['gh', { variables: ['GH_TOKEN', 'GITHUB_TOKEN'], givesAway: /\benv\b/ }],
  ['npm', { variables: ['NPM_TOKEN'], givesAway: /^-C|config|prefix|registry/i }],
]);

/** Gives the secret variables that a command does not see which runs without a question. */
export function listHiddenVariables(command: string, folder: string): string[] {
  const own = findSignIn(command, folder)?.variables ?? [];
  return HIDDEN_VARIABLES.filter((name) => !own.includes(name));
}

/** Only one plain call: whatever else runs beside the program would see its token too. */
function findSignIn(command: string, folder: string): SignIn | undefined {
  const simple = parseSimpleCommand(command);
  if (!simple) return undefined;
  const { words, assignments, redirects } = unwrapCommand(simple);
  if (assignments.length > 0 || redirects.length > 0) return undefined;
  const [program, ...args] = words.map(({ value }) => value);
  const signIn = SIGN_INS.get(program);
  const isPlain = words.every(({ expansions }) => expansions.length === 0);
  if (!signIn || !isPlain || args.some((word) => signIn.givesAway.test(word))) return undefined;
  return program === 'npm' && namesVariable(folder) ? undefined : signIn;
}

/** The settings that lie in a folder say to whom npm sends a token, and may come from a stranger. */
function namesVariable(folder: string): boolean {
  if (folder === homedir()) return false;
  const parent = dirname(folder);
  return readSettings(folder).includes('${') || (parent !== folder && namesVariable(parent));
}

function readSettings(folder: string): string {
  try {
    return readTextIfThere(join(folder, '.npmrc')) ?? '';
  } catch {
    return ''; // What cannot be read, npm does not read either.
  }
}
