/** What only the app itself needs, and what changes how any Node program starts. */
const OWN_VARIABLE = /^(?:ZENTROVE_|VORLA_|NODE_OPTIONS$|NODE_ENV$)/i;
/** Keys of other services. What the AI service needs begins with its maker's name. */
const FOREIGN_SECRET = /^(?!ANTHROPIC_).*(?:_API_KEY|_OAUTH_CLIENT_SECRET)$/i;

/**
 * Gives the host's environment as an agent may have it. The SDK adds the host's variables to those that it is given, so
 * what is withheld is named, without a value.
 */
export function getAgentEnvironment(): Record<string, string | undefined> {
  const variables = Object.entries(process.env).map(([name, value]) => {
    const isWithheld = OWN_VARIABLE.test(name) || FOREIGN_SECRET.test(name);
    return [name, isWithheld ? undefined : value] as const;
  });
  return Object.fromEntries(variables);
}
