import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { nodeScript } from '../../build/node-script.ts';
import { pageScript } from '../../build/page-script.ts';

// The host program. The libraries that it needs at once become part of the bundle: as hundreds of files of their own
// they would take longer to load than the browser takes to start. The agent SDK and the
// picture library bring programs along and stay out.
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  plugins: [pageScript(), nodeScript()],
  publicDir: false,
  ssr: { noExternal: true, external: ['@anthropic-ai/claude-agent-sdk', 'sharp'] },
  build: {
    ssr: 'src/main/index.ts',
    // The scripts that agents load.
    ssrEmitAssets: true,
    outDir: 'dist/main',
    target: 'node20',
    sourcemap: true,
    emptyOutDir: true,
  },
});
