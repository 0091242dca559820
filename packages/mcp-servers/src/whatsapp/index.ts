import { hasDevice, removeKeys } from './baileys/key-folder.ts';
import { serve } from './serve.ts';

// WhatsApp for agents, as a linked device of the user's phone.

await serve((folder) => ({
  isPaired: () => hasDevice(folder),
  open: async (events) => {
    const { openConnection } = await import('./baileys/baileys-network.ts');
    return openConnection(folder, events);
  },
  forget: () => removeKeys(folder),
}));
