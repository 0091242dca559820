/**
 * For a sign-in to a service that whoever has built or started the app has not switched on.
 * @param variables those of the environment that do it, as a part of a sentence
 */
export function notConfigured(service: string, variables: string): Error {
  return new Error(
    `The sign-in to ${service} is not configured. Start Zentrove with ${variables}: docs/services.md says how.`,
  );
}
