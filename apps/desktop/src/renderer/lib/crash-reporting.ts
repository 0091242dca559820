type Client = typeof import('./crash-client.ts');

/** The client is large, and nobody should wait for it at the start. Earlier errors do. */
const LOAD_CLIENT_AFTER_MS = 2000;

/** Absent in a page without a host, such as the playground: it has nobody to tell. */
let client: Promise<Client> | undefined;

/**
 * From now on the host hears of every error that breaks the page or is written to its console. What an error
 * boundary catches is written there too, by React.
 */
export function startCrashReporting(): void {
  if (!window.windowBridge) return;
  client = loadClient();
  const { error: write } = console;
  console.error = (...values) => {
    write(...values);
    void client?.then(({ captureConsoleError }) => captureConsoleError(values));
  };
}

/** Reports an error that the page itself has dealt with. */
export function captureException(
  error: Error,
  context: { tags?: Record<string, string>; extra?: Record<string, unknown> },
): void {
  void client?.then((loaded) => loaded.captureException(error, context));
}

async function loadClient(): Promise<Client> {
  await new Promise((resolve) => setTimeout(resolve, LOAD_CLIENT_AFTER_MS));
  const loaded = await import('./crash-client.ts');
  loaded.startClient();
  return loaded;
}
