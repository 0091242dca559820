import type { IncomingHttpHeaders } from 'node:http';
import type { Server } from '@modelcontextprotocol/sdk/server/index.js';

/** Makes a server whose tool "echo" takes its text by the name of `property`. */
export function createToolServer(property?: string, headers?: IncomingHttpHeaders): Server;
