import type { AppWindow } from './app-window.ts';

type Handler = (sender: AppWindow, ...values: any[]) => unknown;
type Listener = (sender: AppWindow, ...values: any[]) => void;

/** What windows ask of the host and tell it. */
export class Messages {
  readonly #handlers = new Map<string, Handler>();
  readonly #listeners = new Map<string, Listener[]>();

  /** Requests wait for this. So an app can open its first window while it still loads what answers them. */
  ready: Promise<unknown> = Promise.resolve();

  /** Called before a page learns where a file lies. It can have one only from the user, who has dropped, pasted or chosen it. */
  onFile: (path: string) => void = () => {};

  /** Answers requests of a channel. The page gets the result, or the message of what the handler throws. */
  handle(channel: string, handler: Handler): void {
    if (this.#handlers.has(channel)) throw new Error(`"${channel}" has a handler already.`);
    this.#handlers.set(channel, handler);
  }

  listen(channel: string, listener: Listener): void {
    this.#listeners.set(channel, [...(this.#listeners.get(channel) ?? []), listener]);
  }

  async request(sender: AppWindow, channel: string, values: unknown[]): Promise<unknown> {
    await this.ready;
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`Nothing in the host handles "${channel}".`);
    return handler(sender, ...values);
  }

  send(sender: AppWindow, channel: string, values: unknown[]): void {
    for (const listener of this.#listeners.get(channel) ?? []) listener(sender, ...values);
  }
}
