import { PROTOCOL_PATH } from './protocol-path.ts';

type ProtocolHandler = (url: string, signal: AbortSignal) => Response | Promise<Response>;

/** Addresses of schemes that the app itself answers. */
export class Protocols {
  readonly #handlers = new Map<string, ProtocolHandler>();

  /** Counts for windows that open from now on. */
  handle(scheme: string, handler: ProtocolHandler): void {
    if (!/^[a-z][a-z0-9+.-]*$/.test(scheme)) throw new Error(`"${scheme}" is no URL scheme.`);
    this.#handlers.set(scheme, handler);
  }

  get schemes(): string[] {
    return [...this.#handlers.keys()];
  }

  /** The address for a handler; undefined when no handler is meant. */
  resolve(address: string, pageOrigin: string): string | undefined {
    const { protocol, origin, pathname, search } = new URL(address);
    if (this.#handlers.has(protocol.slice(0, -1))) return address;
    if (origin !== pageOrigin || !pathname.startsWith(PROTOCOL_PATH)) return undefined;
    const [scheme, ...rest] = pathname.slice(PROTOCOL_PATH.length).split('/');
    return scheme && this.#handlers.has(scheme) ? `${scheme}://${rest.join('/')}${search}` : undefined;
  }

  async answer(url: string, signal: AbortSignal): Promise<Response> {
    const handler = this.#handlers.get(new URL(url).protocol.slice(0, -1));
    if (!handler) return new Response(null, { status: 404 });
    return handler(url, signal);
  }
}
