/** A logger whose lines end up in the host's log, under the name of the part of the window that they come from. */
export function createWindowLogger(scope: string) {
  const write =
    (level: string) =>
    (...values: unknown[]) =>
      window.windowBridge.debugLog(`[${scope}]`, level, ...values.map(toPlainValue));
  return { error: write('error'), warn: write('warn'), info: write('info'), debug: write('debug') };
}

export const rendererLog = createWindowLogger('renderer');
export const searchLog = createWindowLogger('search');

/** An error has no fields that would survive the way to the host. */
function toPlainValue(value: unknown): unknown {
  return value instanceof Error ? (value.stack ?? value.message) : value;
}
