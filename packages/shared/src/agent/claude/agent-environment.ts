/** What only the app itself needs, and what changes how any Node program starts. */
const OWN_VARIABLE = /^(?:ZENTROVE_|VORLA_|NODE_OPTIONS$|NODE_ENV$)/i;
/** Keys of other services. What the AI service needs begins with its maker's name. */
const FOREIGN_SECRET = /^(?!ANTHROPIC_).*(?:_API_KEY|_OAUTH_CLIENT_SECRET)$/i;
/** The SDK leaves it in the host when it first runs. Told here, it would look like a change, which starts another process. */
const SDK_NOTE = 'CLAUDE_AGENT_SDK_VERSION';

/**
 * Gives the host's environment as an agent may have it. The SDK adds the host's variables to those that it is given, so
 * what is withheld is named, without a value.
 */
export function getAgentEnvironment(): Record<string, string | undefined> {
  const variables = Object.entries(process.env).filter(([name]) => name !== SDK_NOTE);
  return Object.fromEntries(
    variables.map(([name, value]) => {
      const isWithheld = OWN_VARIABLE.test(name) || FOREIGN_SECRET.test(name);
      return [name, isWithheld ? undefined : value];
    }),
  );
}
