import { captureException, captureMessage, createTransport, init, type ErrorEvent } from '@sentry/browser';
import { redact } from '@zentrove/core/logging/redact';

/** Warnings of the UI framework that harm nobody, and a code theme that is registered twice. */
const IGNORED_CONSOLE_PATTERNS = [
  'Received `true` for a non-boolean attribute',
  'Received `false` for a non-boolean attribute',
  'theme name already registered',
];

/** The client works with an address only. Nothing is sent to this one, which can belong to nobody. */
const UNUSED_ADDRESS = 'https://window@reports.invalid/0';

/** Starts the client that turns errors into reports. Each report goes to the host, as text. */
export function startClient(): void {
  init({
    dsn: UNUSED_ADDRESS,
    transport: (options) =>
      createTransport(options, async ({ body }) => {
        window.windowBridge.reportCrash(typeof body === 'string' ? body : new TextDecoder().decode(body));
        return {};
      }),
    beforeSend: filterCrashEvent,
    // The page itself listens for errors that nobody catches, also before this client is there.
    integrations: (defaults) => defaults.filter(({ name }) => name !== 'GlobalHandlers'),
  });
}

export function captureConsoleError(values: unknown[]): void {
  const text = formatLine(values);
  const error = values.find((value) => value instanceof Error);
  if (error) captureException(error, { extra: { text } });
  else captureMessage(text, 'error');
}

/** Puts values into the places that the first one keeps for them, as the console does. React writes so. */
function formatLine([first, ...values]: unknown[]): string {
  const text = String(first).replaceAll(/%[sdifoOc]/g, (place) =>
    values.length > 0 ? String(values.shift()) : place,
  );
  return [text, ...values.map(String)].join(' ');
}

/** Drops what is harmless, and takes secrets out of the trail of what happened before the error. */
export function filterCrashEvent(event: ErrorEvent): ErrorEvent | null {
  const text = event.message || event.exception?.values?.[0]?.value || '';
  if (IGNORED_CONSOLE_PATTERNS.some((pattern) => text.includes(pattern))) return null;
  return {
    ...event,
    breadcrumbs: event.breadcrumbs?.map((breadcrumb) =>
      breadcrumb.data ? { ...breadcrumb, data: redact(breadcrumb.data) } : breadcrumb,
    ),
  };
}
