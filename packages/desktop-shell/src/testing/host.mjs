// A host in a process of its own, with one window, for tests that end it. Its argument is the shell's options as JSON.
import { runnerImport } from 'vite';

const { module: build } = await runnerImport(
  new URL('../../../../build/page-script.ts', import.meta.url).pathname,
);
const { module: shellModule } = await runnerImport(new URL('../shell.ts', import.meta.url).pathname, {
  configFile: false,
  plugins: [build.pageScript()],
});
const shell = new shellModule.DesktopShell(JSON.parse(process.argv[2]));
const window = await shell.windows.create({ width: 400, height: 300 });
window.page.once('load-finished', () => console.log('ready'));
