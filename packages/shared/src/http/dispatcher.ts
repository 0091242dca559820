import { readFileSync } from 'node:fs';
import tls from 'node:tls';
import { debug } from '@zentrove/core/logging/debug';
import { type Dispatcher, EnvHttpProxyAgent, Pool } from 'undici';

/** A model or a server on this computer is asked directly, whatever stands in `NO_PROXY`. */
const THIS_COMPUTER = 'localhost,127.0.0.1,[::1]';

/**
 * Gives what `fetch` sends its requests with: by the proxy that the environment names, and to servers whose certificates the
 * user's company has signed itself.
 */
export function createDispatcher(): Dispatcher {
  const { env } = process;
  const directPlaces = env.no_proxy || env.NO_PROXY || '';
  const httpProxy = readAddress(env.http_proxy || env.HTTP_PROXY);
  const httpsProxy = readAddress(env.https_proxy || env.HTTPS_PROXY);
  // One for all connections, since it takes a while to make.
  const secureContext = tls.createSecureContext({ ca: listAuthorities() });
  try {
    return new EnvHttpProxyAgent({
      httpProxy,
      httpsProxy,
      // A star means everything only while it stands alone.
      noProxy: directPlaces.trim() === '*' ? '*' : `${directPlaces},${THIS_COMPUTER}`,
      clientFactory: (origin, options) => new TunnelPool(origin, options),
      // Most proxies open tunnels only to what is secure.
      proxyTunnel: false,
      // With it, TLS would be spoken to a SOCKS proxy, too.
      ...(`${httpProxy} ${httpsProxy}`.includes('https:') && { proxyTls: { secureContext } }),
      connect: { secureContext },
    });
  } catch {
    // The error may quote the address, and with it a password.
    throw new Error(
      'HTTPS_PROXY or HTTP_PROXY does not hold the address of a proxy. In a password, write # as %23, / as %2F and % as %25.',
    );
  }
}

class TunnelPool extends Pool {
  /** Says why it opens no tunnel: `fetch` would tell of that as of a request that somebody has cancelled. */
  override async connect(place: Dispatcher.ConnectOptions): Promise<Dispatcher.ConnectData> {
    const answer = await super.connect(place);
    const { statusCode: status, socket } = answer;
    if (status === 200) return answer;
    socket.destroy();
    throw new Error(
      status === 407
        ? "Your network's proxy wants the right name and password in HTTPS_PROXY, as in http://name:password@proxy:8080."
        : `Your network's proxy does not open the way to ${place.path} (error ${status}).`,
    );
  }
}

function readAddress(proxy = ''): string {
  if (proxy === '' || proxy.includes('://')) return proxy.replace(/^socks5h:/i, 'socks5:');
  return `http://${proxy}`;
}

/** Whom this computer trusts. What is damaged in a file, Node passes over. */
function listAuthorities(): string[] {
  const { NODE_EXTRA_CA_CERTS, SSL_CERT_FILE } = process.env;
  const files = [NODE_EXTRA_CA_CERTS, SSL_CERT_FILE].flatMap((file) => (file ? readAuthorities(file) : []));
  const sinceNode22: typeof tls & { getCACertificates?: (store: 'system') => string[] } = tls;
  return [
    ...new Set([...tls.rootCertificates, ...(sinceNode22.getCACertificates?.('system') ?? []), ...files]),
  ];
}

function readAuthorities(file: string): string[] {
  try {
    return [readFileSync(file, 'utf8')];
  } catch (error) {
    debug('The certificates that the environment names cannot be read:', error);
    return [];
  }
}
