import { isLocalAddress, isLocalHost } from '../http/local-network.ts';
import { fetchWithTimeout } from '../http/request.ts';

// A server names addresses that this computer then asks. None may lead into the user's own network.

export type UrlSafety = { safe: true } | { safe: false; reason: string };

const PRIVATE = { safe: false, reason: 'Private IP range not allowed' } as const;

export function isUrlSafeToFetch(url: string): UrlSafety {
  if (!URL.canParse(url)) return { safe: false, reason: 'Invalid URL' };
  const { protocol, hostname } = new URL(url);
  if (protocol !== 'https:') return { safe: false, reason: 'URL must use HTTPS' };

  const host = hostname.replace(/^\[|\]$|\.$/g, '');
  if (/(^|\.)localhost$/.test(host) || host === '127.0.0.1' || host === '::1') {
    return { safe: false, reason: 'Localhost not allowed' };
  }
  return isLocalAddress(host) ? PRIVATE : { safe: true };
}

const MAX_REDIRECTS = 5;

/** Fetches what a safe URL leads to, as long as each step on the way is safe too. */
export async function fetchSafely(url: string, timeoutMs?: number): Promise<Response> {
  let target = url;
  for (let step = 0; step <= MAX_REDIRECTS; step++) {
    const verdict = await findSafety(target);
    if (!verdict.safe) throw new Error(`Unsafe URL rejected: ${verdict.reason}`);
    const response = await fetchWithTimeout(target, { redirect: 'manual' }, timeoutMs);
    const location = response.headers.get('location');
    if (!location || response.status < 300 || response.status > 399) return response;
    target = new URL(location, target).href;
  }
  throw new Error('Too many redirects');
}

/** A harmless name may lead to a private address. One that nobody knows leads nowhere. */
async function findSafety(url: string): Promise<UrlSafety> {
  const verdict = isUrlSafeToFetch(url);
  const isPrivate = verdict.safe && (await isLocalHost(new URL(url).hostname).catch(() => false));
  return isPrivate ? PRIVATE : verdict;
}
