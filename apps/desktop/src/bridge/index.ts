import type { ShellTransport } from '@zentrove/desktop-shell/page/transport';
import { CHANNELS, type WindowBridgeApi } from '../shared/channels.ts';

// Runs in each window before the page's own scripts and gives the page `windowBridge`: one member for each row
// of the channel table. The transport itself stays in here, so the page can do nothing else on the host.

declare const shellTransport: ShellTransport;

const members = Object.values(CHANNELS).map(
  ({ kind, name, member }) => [member, memberOf(kind, name)] as const,
);

Object.defineProperty(globalThis, 'windowBridge', {
  value: Object.freeze(Object.fromEntries(members)) as unknown as WindowBridgeApi,
  enumerable: true,
});

function memberOf(kind: 'request' | 'send' | 'push', channel: string) {
  switch (kind) {
    case 'request':
      return (...values: unknown[]) => shellTransport.request(channel, ...values);
    case 'send':
      return (...values: unknown[]) => shellTransport.send(channel, ...values);
    case 'push':
      return (callback: (value?: unknown) => void) =>
        shellTransport.subscribe(channel, (...values) => callback(...(values as [unknown])));
  }
}
