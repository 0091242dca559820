import { lookup } from 'node:dns/promises';
import { BlockList, isIP } from 'node:net';

// Addresses that a stranger names, in an answer or in a file, must not lead this computer to itself or into the user's own
// network: the devices there trust whoever asks.

const LOCAL_NETWORKS: [address: string, prefix: number][] = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['::', 127],
  ['fc00::', 7],
  ['fe80::', 10],
];

// Also finds an IPv4 address that is written as an IPv6 one.
const localAddresses = new BlockList();
for (const [address, prefix] of LOCAL_NETWORKS) localAddresses.addSubnet(address, prefix, familyOf(address));

export function isLocalAddress(address: string): boolean {
  return isIP(address) !== 0 && localAddresses.check(address, familyOf(address));
}

/** Looks up where a host lies that a URL names. Throws when nobody knows it. */
export async function isLocalHost(hostname: string): Promise<boolean> {
  const addresses = await lookup(hostname.replaceAll(/^\[|\]$/g, ''), { all: true });
  return addresses.some(({ address }) => isLocalAddress(address));
}

function familyOf(address: string): 'ipv4' | 'ipv6' {
  return isIP(address) === 6 ? 'ipv6' : 'ipv4';
}
