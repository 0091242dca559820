// Many programs do what the words behind their names say: who allows every `git commit` does not mean `git send-pack`.

/** Finds the words that do not say it yet: "run" in `npm run build`, and "pr" in `gh pr create`. */
type Unfinished = RegExp;

const NONE: Unfinished = /(?!)/;
const PACKAGES = toPattern(
  String.raw`(?:workspace \S+ )?(?:run|run-script|exec|x|dlx|create|init|cache|config|pkg|pm)`,
  String.raw`workspace(?: \S+)?`,
);
const CONTAINERS = toPattern(
  'builder|buildx|compose|config|container|context|image|manifest|network|node|plugin|secret|service|stack|swarm',
  'system|trust|volume|(?:compose |container )?(?:exec|run)',
);
const CLUSTER = toPattern('auth|certificate|config|create|delete|exec|rollout|run|set');
/** With "api", the address and the method say it. */
const FORGE = toPattern(String.raw`api(?: .*)?|(?!browse$|status$)\S+`);
/** They have words for parts of parts, and then a verb. Where that is not known, the whole line says it. */
const CLOUD: Unfinished =
  /^(?!\S+ .*\b(?:add|copy|create|delete|deploy|describe|get|list|remove|restart|set|show|start|stop|submit|update|upload)$)/;

/** They work in the folder where they are called. */
const IN_FOLDER: Record<string, Unfinished> = {
  git: toPattern('bundle|lfs|notes|remote|sparse-checkout|stash|submodule|worktree'),
  npm: PACKAGES,
  pnpm: PACKAGES,
  yarn: PACKAGES,
  bun: PACKAGES,
  npx: NONE,
  bunx: NONE,
  uvx: NONE,
  pip: toPattern('cache|config'),
  pip3: toPattern('cache|config'),
  uv: toPattern('cache|pip|python|self|tool'),
  poetry: toPattern('cache|config|env|self|source'),
  bundle: toPattern('config|plugin'),
  composer: toPattern('config|exec|global|run|run-script'),
  cargo: NONE,
  go: toPattern('mod|tool|work'),
  dotnet: toPattern('add|ef|new|nuget|sln|tool|workload'),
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
  'docker-compose': toPattern('exec|run'),
  kubectl: CLUSTER,
  oc: CLUSTER,
  helm: toPattern('dependency|plugin|registry|repo'),
  terraform: toPattern('state|workspace'),
  tofu: toPattern('state|workspace'),
  brew: toPattern('bundle|services'),
  systemctl: NONE,
};

const UNFINISHED = new Map(Object.entries({ ...IN_FOLDER, ...ELSEWHERE }));

/** Options that may stand before those words, and have no value in the next one. */
const WITHOUT_VALUE =
  /^(?:\S+ --(?:no-.*)?|npx (?:-y|--yes)|pnpm (?:-r|--recursive)|(?:npm|pnpm|yarn) (?:-s|--silent))$/;

export function worksInFolder(program: string): boolean {
  return !Object.hasOwn(ELSEWHERE, nameOf(program));
}

export interface Action {
  /** How many words behind the program's name say what it does, with the options before the last of them. */
  length: number;
  /** None of them is known to say it, so it takes all there are. */
  isWhole: boolean;
}

/**
 * Finds what a program does: in `git -C site commit -m x`, the first three words behind its name say it. Where an option may have a
 * value, it has one, so there is never a word too few. Other programs do one thing, and need none.
 */
export function findAction(program: string, args: string[]): Action {
  const name = nameOf(program);
  const unfinished = UNFINISHED.get(name);
  if (!unfinished) return { length: 0, isWhole: false };
  const found: string[] = [];
  for (let index = 0; index < args.length; index++) {
    const word = args[index] ?? '';
    if (word.startsWith('-')) {
      const mayHaveValue = !word.includes('=') && !WITHOUT_VALUE.test(`${name} ${word}`);
      if (mayHaveValue && args[index + 1]?.startsWith('-') === false) index++;
      continue;
    }
    found.push(word);
    if (!unfinished.test(found.join(' '))) return { length: index + 1, isWhole: false };
  }
  return { length: args.length, isWhole: true };
}

function toPattern(...texts: string[]): RegExp {
  return new RegExp(`^(?:${texts.join('|')})$`, 's');
}

function nameOf(program: string): string {
  return program.slice(program.lastIndexOf('/') + 1).toLowerCase();
}
