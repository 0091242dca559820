import type { HistoryRecord } from './history-record.ts';

// What the server needs of WhatsApp. The real network stands in `baileys/`; tests bring one that follows a script.

export interface WhatsAppNetwork {
  /** Whether the keys of a paired device are there. */
  isPaired(): boolean;
  /** Opens a connection, for pairing when there are no keys. `onClosed` follows once, whatever happens. */
  open(events: NetworkEvents): Promise<NetworkConnection>;
  /** Removes the keys. */
  forget(): void;
}

export interface NetworkConnection {
  /** Gives the code that the user types on the phone. Possible once the first QR code has come. */
  requestPairingCode(phoneDigits: string): Promise<string>;
  /** Gives the chat of a phone number, if that number uses WhatsApp. */
  findNumber(phoneDigits: string): Promise<string | undefined>;
  /** Gives the id of the message. */
  send(chatId: string, message: OutgoingMessage): Promise<string>;
  /** Ends the pairing at WhatsApp too. */
  logOut(): Promise<void>;
  close(): void;
}

export interface NetworkEvents {
  /** Each code replaces the one before. */
  onQrCode(code: string): void;
  onOpen(account: string): void;
  /** What has arrived while no connection was open is there. */
  onCaughtUp(): void;
  onRecords(records: HistoryRecord[]): void;
  onClosed(reason: CloseReason): void;
  /** A receiver may ask for a message again. */
  findSentText(messageId: string): string | undefined;
}

/**
 * - `restart`: WhatsApp wants a new connection at once, as after pairing
 * - `replaced`: another program uses the same keys
 * - `logged-out`: the device was removed, and its keys are void
 * - `refused`: WhatsApp does not let this account or version in
 */
export type CloseReason = 'lost' | 'restart' | 'replaced' | 'logged-out' | 'refused';

export type OutgoingMessage =
  | { text: string }
  | { file: string; kind: 'image' | 'video' | 'audio' | 'document'; mimeType: string; caption?: string };
