/** The app as a provider knows it. With a secret it signs in by itself, without one through the proxy. */
export interface OAuthClient {
  clientId?: string;
  clientSecret?: string;
}

/** The given client before the one of the environment, whose secret is never sent with another client's id. */
export function chooseClient(given: OAuthClient, fromEnvironment: OAuthClient): OAuthClient {
  const clientId = given.clientId || fromEnvironment.clientId || undefined;
  if (!clientId) return {};
  const isSameClient = !fromEnvironment.clientId || fromEnvironment.clientId === clientId;
  const clientSecret = given.clientSecret || (isSameClient && fromEnvironment.clientSecret) || undefined;
  return { clientId, clientSecret };
}
