import module from 'node:module';
import { fileURLToPath } from 'node:url';

/**
 * Spares the next agent to compile the SDK again. Beside this script, so in the build's own folder, since whoever can
 * write there could put any code into it. A variable for the same would reach the agent's commands.
 */
export function keepCompiled(): void {
  const sinceNode22: typeof module & { enableCompileCache?: (folder: string) => unknown } = module;
  sinceNode22.enableCompileCache?.(fileURLToPath(new URL('compiled', import.meta.url)));
}
