import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { pageScript } from '../../build/page-script.ts';

// The host program. The libraries that it needs at once become part of the bundle: as hundreds of files of their own
// they would take longer to load than the browser takes to start. The agent SDK brings a program along and stays out.
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  plugins: [pageScript()],
  publicDir: false,
  ssr: { noExternal: true, external: ['@anthropic-ai/claude-agent-sdk'] },
  build: {
    ssr: 'src/main/index.ts',
    outDir: 'dist/main',
    target: 'node20',
    sourcemap: true,
    emptyOutDir: true,
  },
});
