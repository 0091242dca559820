/**
 * Lets programs say in English what went wrong: `HeldCommands` knows by these words what a command was hindered in. Letters, dates
 * and the order of names stay those of the user.
 */
export function withEnglishErrors(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const { LC_ALL: locale } = env;
  if (!locale) return { ...env, LC_MESSAGES: 'C' };
  // It has overruled the others, which must not come into force now.
  const others = Object.entries(env).filter(([name]) => !name.startsWith('LC_'));
  return { ...Object.fromEntries(others), LANG: locale, LC_MESSAGES: 'C' };
}
