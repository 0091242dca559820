import { BlockList, isIP } from 'node:net';
import { fetchWithTimeout } from './request.ts';

// A server names addresses that this computer then asks. None may lead into the user's own network.

export type UrlSafety = { safe: true } | { safe: false; reason: string };

const PRIVATE_RANGES: [address: string, prefix: number][] = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['127.0.0.0', 8],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['169.254.0.0', 16],
  ['::', 128],
  ['fc00::', 7],
  ['fe80::', 10],
];

// Also finds an IPv4 address that is written as an IPv6 one.
const privateAddresses = new BlockList();
for (const [address, prefix] of PRIVATE_RANGES)
  privateAddresses.addSubnet(address, prefix, familyOf(address));

export function isUrlSafeToFetch(url: string): UrlSafety {
  if (!URL.canParse(url)) return { safe: false, reason: 'Invalid URL' };
  const { protocol, hostname } = new URL(url);
  if (protocol !== 'https:') return { safe: false, reason: 'URL must use HTTPS' };

  const host = hostname.replace(/^\[|\]$|\.$/g, '');
  if (/(^|\.)localhost$/.test(host) || host === '127.0.0.1' || host === '::1') {
    return { safe: false, reason: 'Localhost not allowed' };
  }
  if (isIP(host) && privateAddresses.check(host, familyOf(host))) {
    return { safe: false, reason: 'Private IP range not allowed' };
  }
  return { safe: true };
}

const MAX_REDIRECTS = 5;

/** Fetches what a safe URL leads to, as long as each step on the way is safe too. */
export async function fetchSafely(url: string, timeoutMs?: number): Promise<Response> {
  let target = url;
  for (let step = 0; step <= MAX_REDIRECTS; step++) {
    const verdict = isUrlSafeToFetch(target);
    if (!verdict.safe) throw new Error(`Unsafe URL rejected: ${verdict.reason}`);
    const response = await fetchWithTimeout(target, { redirect: 'manual' }, timeoutMs);
    const location = response.headers.get('location');
    if (!location || response.status < 300 || response.status > 399) return response;
    target = new URL(location, target).href;
  }
  throw new Error('Too many redirects');
}

function familyOf(address: string): 'ipv4' | 'ipv6' {
  return isIP(address) === 6 ? 'ipv6' : 'ipv4';
}
