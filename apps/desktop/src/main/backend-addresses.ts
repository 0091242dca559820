import { isDevelopmentRun } from './run-mode.ts';

// The services behind the managed sign-in. The deployment names them by these variables, and requests append their paths
// as they are. An empty address means that there is no such service: nobody may send a token or a prompt elsewhere then.

/** Where people sign in. */
export const BACKEND_URL = process.env.BACKEND_URL ?? (isDevelopmentRun ? 'http://localhost:3000' : '');

/** The endpoint for models of the connection "managed-claude". */
export const PROXY_URL = process.env.PROXY_URL ?? (isDevelopmentRun ? 'http://localhost:3001' : '');
