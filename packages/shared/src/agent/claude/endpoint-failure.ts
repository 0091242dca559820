import type { ErrorAction, TypedError } from '@zentrove/core/messages/typed-error';
import { isLocalAddress } from '../../http/local-network.ts';
import type { AgentVariables } from './agent-secrets.ts';

/**
 * Names the address at which a request has got no answer, when the user has chosen one: then that, or the program behind it, is
 * to blame more often than the net.
 */
export function blameEndpoint(error: TypedError, environment?: AgentVariables): TypedError {
  const address = { ...process.env, ...environment }.ANTHROPIC_BASE_URL?.trim();
  if (!address) return error;
  const place = environment?.ANTHROPIC_BASE_URL
    ? "this connection's settings"
    : 'the environment variable ANTHROPIC_BASE_URL';
  const fault = findFault(address);
  // The SDK calls some of them unknown errors.
  if (fault && (error.code === 'network_error' || error.code === 'unknown_error')) {
    const message = `The address of the AI service ${fault}. Correct it in ${place}.`;
    const actions: ErrorAction[] = [{ key: 's', label: 'Settings', action: 'settings' }];
    return { code: 'network_error', title: 'Wrong Address', message, actions, canRetry: false };
  }
  if (error.code !== 'network_error') return error;
  // The rest of an address can hold secrets.
  const { origin, hostname } = new URL(address);
  const problem = `${origin} does not answer.`;
  return isNearby(hostname)
    ? {
        ...error,
        message: `${problem} Check that the AI service is running there, and the address in ${place}.`,
        details: [],
      }
    : { ...error, message: `${problem} Check your internet connection, and the address in ${place}.` };
}

function findFault(address: string): string | undefined {
  if (!/^https?:\/\//i.test(address)) return 'has to begin with "http://" or "https://"';
  return URL.canParse(address) ? undefined : 'is not valid';
}

/** Whether a host is reached without the internet: this computer, or one in the user's own network. */
function isNearby(hostname: string): boolean {
  const host = hostname.replaceAll(/^\[|\]$/g, '');
  return isLocalAddress(host) || !host.includes('.') || /\.(?:localhost|local)$/.test(host);
}
