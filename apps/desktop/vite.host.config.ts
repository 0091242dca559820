import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { pageScript } from '../../build/page-script.ts';

// The host program. Workspace packages become part of the bundle; what is installed stays outside of it.
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  plugins: [pageScript()],
  publicDir: false,
  ssr: { noExternal: [/^@zentrove\//] },
  build: {
    ssr: 'src/main/index.ts',
    outDir: 'dist/main',
    target: 'node20',
    sourcemap: true,
    emptyOutDir: true,
  },
});
