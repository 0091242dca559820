import { toWordSet } from './bash/word-set.ts';

// Who allows every `git commit` does not mean `git send-pack`, and whoever allows a query of `psql` means that one: in another, it
// runs programs. So what is remembered of a command is all of it, unless its program is known here.

/** They do one thing, whatever they are given in the folder where they work. `stretched-command.ts` finds what some can do besides. */
const DOES_ONE_THING = toWordSet(`
  touch mkdir ln tar unzip gzip gunzip sed awk gawk find sort tee patch sqlite3 gcc g++ cc c++ clang clang++
  tsc eslint prettier biome oxlint oxfmt stylelint vitest jest mocha pytest ruff black isort mypy pyright flake8
  rustfmt gofmt clang-format shfmt shellcheck rspec rubocop ninja
`);

/** Finds the words that do not say it yet: "run" in `npm run build`, and "pr" in `gh pr create`. */
type Unfinished = RegExp;

const NONE: Unfinished = /(?!)/;
/** What is installed runs on this computer. So with these words, each package is named. */
const INSTALLS = '(?:i|install|add|get|require|global|tool)(?: .*)?';
const PACKAGES = toPattern(
  String.raw`(?:workspace \S+ )?(?:run|run-script|exec|x|dlx|create|init|cache|config|pkg|pm)`,
  String.raw`workspace(?: \S+)?`,
  INSTALLS,
);
/** Another program follows, which may do anything there. */
const RUNS_INSIDE = '(?:compose |container )?(?:exec|run)(?: .*)?';
const CONTAINERS = toPattern(
  'builder|buildx|compose|config|container|context|image|manifest|network|node|plugin|secret|service|stack|swarm',
  'system|trust|volume',
  RUNS_INSIDE,
);
const CLUSTER = toPattern('auth|certificate|config|create|delete|rollout|set', RUNS_INSIDE);
/** With "api", the address and the method say it. */
const FORGE = toPattern(String.raw`api(?: .*)?|(?!browse$|status$)\S+|[pm]r merge(?: .*)?`);
/** They have words for parts of parts, and then a verb. Where that is not known, the whole line says it. */
const CLOUD: Unfinished =
  /^(?!\S+ .*\b(?:add|copy|create|delete|deploy|describe|get|list|remove|restart|set|show|start|stop|submit|update|upload)$)/;
/** With an option, "apply" takes all of it down. */
const INFRASTRUCTURE = toPattern('state|workspace|apply(?: .*)?');

/** They work in the folder where they are called. */
const IN_FOLDER: Record<string, Unfinished> = {
  // Some take in what lies elsewhere, or discard what has been worked on.
  git: toPattern(
    'bundle|lfs|notes|remote|sparse-checkout|stash|submodule|worktree',
    '(?:clone|fetch|pull|restore)(?: .*)?',
  ),
  npm: PACKAGES,
  pnpm: PACKAGES,
  yarn: PACKAGES,
  bun: PACKAGES,
  npx: NONE,
  bunx: NONE,
  uvx: NONE,
  python: NONE,
  node: NONE,
  tsx: NONE,
  'ts-node': NONE,
  ruby: NONE,
  perl: NONE,
  php: NONE,
  deno: toPattern('run|task', INSTALLS),
  pip: toPattern('cache|config', INSTALLS),
  uv: toPattern('cache|pip|python|self', 'pip install(?: .*)?', INSTALLS),
  poetry: toPattern('cache|config|env|self|source', INSTALLS),
  bundle: toPattern('config|plugin', INSTALLS),
  composer: toPattern('config|exec|run|run-script', INSTALLS),
  cargo: toPattern(INSTALLS),
  go: toPattern('mod|work|(?:env|run)(?: .*)?', INSTALLS),
  vite: NONE,
  next: NONE,
  nuxt: NONE,
  astro: NONE,
  playwright: NONE,
  cypress: NONE,
  dotnet: toPattern('add|ef|new|nuget|sln|workload', INSTALLS),
};

/** They work with a service, or for the whole computer. */
const ELSEWHERE: Record<string, Unfinished> = {
  gh: FORGE,
  glab: FORGE,
  aws: /^\S+$/,
  az: CLOUD,
  gcloud: CLOUD,
  docker: CONTAINERS,
  podman: CONTAINERS,
  'docker-compose': toPattern(RUNS_INSIDE),
  kubectl: CLUSTER,
  oc: CLUSTER,
  helm: toPattern('dependency|plugin|registry|repo'),
  terraform: INFRASTRUCTURE,
  tofu: INFRASTRUCTURE,
  brew: toPattern('bundle|services', INSTALLS),
  systemctl: NONE,
};

const UNFINISHED = new Map(Object.entries({ ...IN_FOLDER, ...ELSEWHERE }));

/** What is named behind these is another program. */
const RUNS_PROGRAM = toPattern('npx|bunx|uvx|(?:npm|pnpm|yarn|bun) (?:exec|x|dlx)');
/** Behind these, it may be one too. */
const MAY_RUN_PROGRAM = toPattern('pnpm|yarn|bun');
const RUNS_SCRIPT = toPattern('python|node|tsx|ts-node|ruby|perl|php|(?:deno|bun) run');

/** Options that may stand before those words, and have no value in the next one. */
const WITHOUT_VALUE = toPattern(
  String.raw`\S+ --(?:no-.*)?|npx (?:-y|--yes)|pnpm (?:-r|--recursive)|(?:npm|pnpm|yarn) (?:-s|--silent)`,
  'python -[BEIOPqsSuvx]*m?|node --(?:inspect|enable-source-maps|test|trace-warnings)|perl -w|ruby -w',
);

export function worksInFolder(program: string): boolean {
  return !Object.hasOwn(ELSEWHERE, nameOf(program));
}

export interface Action {
  /** How many words behind the program's name say what it does, with the options before the last of them. */
  length: number;
  /** None of them is known to say it, so it takes all there are. */
  isWhole: boolean;
}

/** Who lets one thing be deleted does not mean another. */
const DELETES = /^(?:rmi?|remove|delete|destroy|down|drop|prune|purge|clean|clear|flush|reset|uninstall)$/;

/**
 * Finds what a program does: in `git -C site commit -m x`, the first three words behind its name say it. Where an option may have a
 * value, it has one, so there is never a word too few.
 */
export function findAction(program: string, args: string[]): Action {
  const action = findWords(program, args);
  const deletes = args.slice(0, action.length).some((word) => DELETES.test(word));
  return deletes ? { length: args.length, isWhole: true } : action;
}

function findWords(program: string, args: string[]): Action {
  const name = nameOf(program);
  if (DOES_ONE_THING.has(name)) return { length: 0, isWhole: false };
  const unfinished = UNFINISHED.get(name);
  if (!unfinished) return isScript(program) ? findTask(args) : { length: args.length, isWhole: true };
  let found = '';
  for (let index = 0; index < args.length; index++) {
    const word = args[index] ?? '';
    if (word.startsWith('-')) {
      const mayHaveValue = !word.includes('=') && !WITHOUT_VALUE.test(`${name} ${word}`);
      if (mayHaveValue && args[index + 1]?.startsWith('-') === false) index++;
      continue;
    }
    const before = `${name}${found}`;
    const isProgram =
      RUNS_PROGRAM.test(before) ||
      (MAY_RUN_PROGRAM.test(before) && UNFINISHED.has(nameOf(word))) ||
      (name === 'python' && /^-\w*m$/.test(args[index - 1] ?? ''));
    if (isProgram) return after(index, findWords(word, args.slice(index + 1)));
    if (RUNS_SCRIPT.test(before)) return after(index, findTask(args.slice(index + 1)));
    found += ` ${word}`;
    if (!unfinished.test(found.slice(1))) return { length: index + 1, isWhole: false };
  }
  return { length: args.length, isWhole: true };
}

function after(index: number, { length, isWhole }: Action): Action {
  return { length: index + 1 + length, isWhole };
}

/**
 * Scripts are known to their authors alone. What they can be told to do is mostly a plain word: `./manage.py test`. Behind an option, it
 * is the value of this one.
 */
function findTask(args: string[]): Action {
  const isTask = (word: string, index: number) =>
    /^[a-z][\w:-]*$/i.test(word) && !/^-./.test(args[index - 1] ?? '');
  return { length: args.findLastIndex(isTask) + 1, isWhole: false };
}

/** Tells whether it lies in a folder, and not among the programs that others have made for it. `uv run a.py` names none. */
function isScript(program: string): boolean {
  if (/\.(?:py|[cm]?[jt]s|rb|sh)$/.test(program)) return true;
  return program.includes('/') && !/\/(?:\.bin|(?:\.?v?env|vendor)\/bin)\/[^/]+$/.test(program);
}

function toPattern(...texts: string[]): RegExp {
  return new RegExp(`^(?:${texts.join('|')})$`, 's');
}

/** "python" for `/opt/python3.12` */
function nameOf(program: string): string {
  const name = program.slice(program.lastIndexOf('/') + 1).toLowerCase();
  return name.replace(/^(python|pip|ruby|perl|php|gcc|g\+\+|clang|clang\+\+)-?\d[\d.]*$/, '$1');
}
