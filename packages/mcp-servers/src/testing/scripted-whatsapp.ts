import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { HistoryRecord } from '../whatsapp/history-record.ts';
import type { WhatsAppNetwork } from '../whatsapp/network.ts';
import { serve } from '../whatsapp/serve.ts';

// The server with a network that follows a script, for tests. The phone scans the code when the file `scan` appears.
// The text "cut" cuts the connection, and "remove" removes the device.

const ADA = '4915100000001@s.whatsapp.net';
const OLD_MESSAGES: HistoryRecord[] = [
  { type: 'contact', id: '77@lid', name: 'Ada' },
  { type: 'chat', id: '77@lid', unread: 1 },
  {
    type: 'message',
    id: 'm1',
    chatId: '77@lid',
    senderId: '77@lid',
    isFromMe: false,
    sentAt: 1000,
    text: 'Secret plan',
  },
  { type: 'message', id: 'm2', chatId: ADA, isFromMe: true, sentAt: 2000, text: 'Fine' },
  { type: 'alias', id: '77@lid', phoneId: ADA },
];

await serve((folder): WhatsAppNetwork => {
  const device = join(folder, 'device');
  const scan = join(folder, 'scan');
  return {
    isPaired: () => existsSync(device),
    forget: () => rmSync(device, { force: true }),
    async open(events) {
      let isClosed = false;
      let watch: NodeJS.Timeout | undefined;
      const close = (reason: Parameters<typeof events.onClosed>[0]) => {
        if (isClosed) return;
        isClosed = true;
        clearInterval(watch);
        events.onClosed(reason);
      };
      setImmediate(() => {
        if (!existsSync(device)) {
          events.onQrCode('scan me');
          watch = setInterval(() => {
            if (!existsSync(scan)) return;
            rmSync(scan);
            writeFileSync(device, 'new');
            close('restart');
          }, 20);
          return;
        }
        events.onOpen('+4915100000000');
        events.onRecords(OLD_MESSAGES);
        events.onCaughtUp();
      });
      return {
        requestPairingCode: async () => 'ABCD1234',
        findNumber: async (digits) => (digits.endsWith('9') ? undefined : `${digits}@s.whatsapp.net`),
        async send(chatId, message) {
          const text = 'text' in message ? message.text : '';
          if (text === 'cut') close('lost');
          if (text === 'remove') close('logged-out');
          if (isClosed) throw new Error('Connection closed');
          const id = `sent-${Date.now()}`;
          events.onRecords([{ type: 'message', id, chatId, isFromMe: true, sentAt: Date.now(), text }]);
          return id;
        },
        logOut: async () => close('logged-out'),
        close: () => close('lost'),
      };
    },
  };
});
