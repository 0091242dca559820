// @ts-check
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { buildMcpServers } from './build-mcp-servers.mjs';
import { copyResources } from './copy-resources.mjs';

// Builds the app into the folder that is named, or else into `dist/`: the host with the windows' bridge, then the
// pages, then the resources with the MCP servers that ship among them.

const folder = resolve(process.argv[2] ?? fileURLToPath(new URL('../dist', import.meta.url)));
process.chdir(fileURLToPath(new URL('..', import.meta.url)));
// Tests build too, and what they set would give the slow React for developers.
process.env.NODE_ENV = 'production';

/** @type {import('vite').InlineConfig} */
const page = { configFile: 'vite.config.ts', logLevel: 'warn', build: { outDir: join(folder, 'renderer') } };
await build({ configFile: 'vite.host.config.ts', logLevel: 'warn', build: { outDir: join(folder, 'main') } });
await build(page);
await build({ ...page, mode: 'playground' });
copyResources(folder);
await buildMcpServers(join(folder, 'resources', 'mcp-servers'));
