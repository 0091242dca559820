import { isDeepStrictEqual } from 'node:util';
import type { McpSdkServerConfigWithInstance, McpServerConfig } from '@anthropic-ai/claude-agent-sdk';
import type { Transport } from '@modelcontextprotocol/sdk/shared/transport.js';
import type { JSONRPCMessage, RequestId } from '@modelcontextprotocol/sdk/types.js';
import { toPlainMessage } from '../../interceptor/mcp-results.ts';
import type { ServerProcess } from '../../mcp/server-process.ts';
import { ENDED } from './connect-servers.ts';
import { START_LIMIT } from './start-limit.ts';

type Servers = Record<string, McpServerConfig>;
type InProcessServer = McpSdkServerConfigWithInstance;
type Environment = Record<string, string | undefined>;
type LocalServer = Extract<McpServerConfig, { command: string }>;

/** A package runner may have to fetch half a gigabyte first. */
const PATIENCE_MS = 600_000;
const STARTING = 'it is still starting. They will be there as soon as it is ready';

/**
 * The local servers for which a message could not wait. The SDK takes no message while it starts a server, so the host starts these.
 * Once one is ready, the agent gets it as an in-process server, even in the middle of a turn.
 */
export class SlowServers {
  readonly #servers = new Map<string, SlowServer>();
  readonly #environment: Environment;
  readonly #onReady: (name: string, server: InProcessServer) => void;

  /** @param environment that of the agent's process, which the SDK passes on to the servers that it starts */
  constructor(environment: Environment, onReady: (name: string, server: InProcessServer) => void) {
    this.#environment = environment;
    this.#onReady = onReady;
  }

  /** Why they have no tools, by server name. */
  get failures(): Record<string, string> {
    const missing = [...this.#servers].filter(([, { config }]) => !config);
    return Object.fromEntries(missing.map(([name, { hasEnded }]) => [name, hasEnded ? ENDED : STARTING]));
  }

  start(name: string, settings: McpServerConfig): void {
    if (!('command' in settings) || this.#servers.has(name)) return;
    const server = new SlowServer(name, settings);
    this.#servers.set(name, server);
    server.run(this.#environment).then(
      (config) => this.#onReady(name, config),
      () => server.end(),
    );
  }

  /** Lets the SDK start a server again that was given up. */
  retry(name: string): void {
    const server = this.#servers.get(name);
    if (!server?.hasEnded) return;
    this.#servers.delete(name);
    void server.end();
  }

  /**
   * Returns what the SDK can have now of the wanted servers. Those that are not wanted any more are ended, and the SDK starts again what
   * has ended after it was ready. One that was never ready is given up, or each message would wait for it.
   */
  replace(wanted: Servers): Servers {
    for (const [name, server] of this.#servers) {
      const isLost = server.config && server.hasEnded;
      if (!isLost && isDeepStrictEqual(wanted[name], server.settings)) continue;
      this.#servers.delete(name);
      void server.end();
    }
    const present = Object.entries(wanted).flatMap(([name, settings]) => {
      const server = this.#servers.get(name);
      const config = server ? server.config : settings;
      return config ? [[name, config] as const] : [];
    });
    return Object.fromEntries(present);
  }

  async end(): Promise<void> {
    const servers = [...this.#servers.values()];
    this.#servers.clear();
    await Promise.all(servers.map((server) => server.end()));
  }
}

class SlowServer {
  readonly settings: LocalServer;
  /** Set once it is ready. */
  config?: InProcessServer;
  readonly #name: string;
  #process?: ServerProcess;
  #isUnwanted = false;

  constructor(name: string, settings: LocalServer) {
    this.#name = name;
    this.settings = settings;
  }

  get hasEnded(): boolean {
    return this.#isUnwanted || this.#process?.exit !== undefined;
  }

  /** Fails when the server ends before it is ready. */
  async run(environment: Environment): Promise<InProcessServer> {
    const { command, args, env } = this.settings;
    const { ServerProcess } = await import('../../mcp/server-process.ts');
    const { Client } = await import('@modelcontextprotocol/sdk/client/index.js');
    if (this.#isUnwanted) throw new Error('The server is not wanted any more');
    const server = new ServerProcess({ command, args, env: { ...environment, ...env, [START_LIMIT]: '' } });
    this.#process = server;
    const client = new Client({ name: 'zentrove', version: '1.0.0' });
    await client.connect(server, { timeout: PATIENCE_MS });
    const greeting = {
      capabilities: client.getServerCapabilities(),
      serverInfo: client.getServerVersion(),
      instructions: client.getInstructions(),
    };
    const instance = { connect: async (agent: Transport) => passOn(agent, server, greeting) };
    this.config = { type: 'sdk', name: this.#name, instance: instance as never };
    return this.config;
  }

  async end(): Promise<void> {
    this.#isUnwanted = true;
    await this.#process?.close();
  }
}

/** Connects an agent to a server that has already greeted the host. */
function passOn(agent: Transport, server: ServerProcess, greeting: object): void {
  const open = new Set<RequestId>();
  const say = (message: object) => {
    const plain = toPlainMessage({ jsonrpc: '2.0', ...message }) as JSONRPCMessage;
    agent.send(plain).catch(() => {}); // The agent has ended.
  };
  const refuse = (id: RequestId) => say({ id, error: { code: -32000, message: 'The server has ended' } });
  agent.onmessage = (message) => {
    if (!('method' in message)) return void server.send(message);
    const { method, params } = message;
    if (method === 'notifications/initialized') return;
    if (!('id' in message)) return void server.send(message);
    if (method === 'initialize') {
      return say({ id: message.id, result: { ...greeting, protocolVersion: params?.protocolVersion } });
    }
    if (server.exit) return refuse(message.id);
    open.add(message.id);
    void server.send(message);
  };
  server.onmessage = (message) => {
    if ('id' in message && !('method' in message)) open.delete(message.id!);
    say(message);
  };
  server.onclose = () => open.forEach(refuse);
}
