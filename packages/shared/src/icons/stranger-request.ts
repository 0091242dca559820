import { lookup } from 'node:dns/promises';
import { BlockList, isIPv6 } from 'node:net';

// Requests for icons and for the pages that name them. Their addresses, and what answers there, come from anybody.

const MAX_REDIRECTS = 10;

const LOCAL_NETWORK = new BlockList();
for (const network of ['0.0.0.0/8', '10.0.0.0/8', '100.64.0.0/10', '127.0.0.0/8', '169.254.0.0/16']) {
  addNetwork(network, 'ipv4');
}
for (const network of ['172.16.0.0/12', '192.168.0.0/16']) addNetwork(network, 'ipv4');
for (const network of ['::/127', 'fc00::/7', 'fe80::/10']) addNetwork(network, 'ipv6');

/** `fetch`, but a server on the internet cannot send us to a device of the local network. */
export async function fetchFromStranger(url: string, options: RequestInit): Promise<Response> {
  let address = url;
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    const response = await fetch(address, { ...options, redirect: 'manual' });
    const location = response.headers.get('location');
    if (location === null || response.status < 300 || response.status > 399) return response;
    await response.body?.cancel();
    const next = new URL(location, address).href;
    if (await leadsIntoLocalNetwork(address, next)) throw new Error(`${address} leads to ${next}`);
    address = next;
  }
  throw new Error(`${url} leads on and on`);
}

/** Whether following a link of an answer leaves the internet. Within the local network, links are followed. */
export async function leadsIntoLocalNetwork(from: string, to: string): Promise<boolean> {
  const [source, target] = [new URL(from), new URL(to)];
  if (!/^https?:$/.test(target.protocol)) return true;
  if (source.hostname === target.hostname) return false;
  return (await isLocalHost(target.hostname)) && !(await isLocalHost(source.hostname));
}

/** Throws when the answer is larger than it may be. */
export async function readBody(response: Response, sizeLimit: number): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of response.body ?? []) {
    size += chunk.length;
    if (size > sizeLimit) throw new Error(`The answer is larger than ${sizeLimit} bytes`);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

async function isLocalHost(hostname: string): Promise<boolean> {
  const addresses = await lookup(hostname.replace(/^\[|\]$/g, ''), { all: true });
  return addresses.some(({ address }) => LOCAL_NETWORK.check(address, isIPv6(address) ? 'ipv6' : 'ipv4'));
}

function addNetwork(network: string, family: 'ipv4' | 'ipv6'): void {
  const [address = '', prefix] = network.split('/');
  LOCAL_NETWORK.addSubnet(address, Number(prefix), family);
}
