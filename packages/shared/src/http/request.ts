import { reasonOf } from '@zentrove/core/text/reason-of';

// Requests to other computers, none of which can wait for ever.

const REQUEST_TIMEOUT_MS = 30_000;
export const LOGO_TIMEOUT_MS = 5_000;

/** A request without the answer that was needed. */
export class RequestError extends Error {
  override name = 'RequestError';
  /** The status of the answer that said no. Without it, no answer came at all. */
  readonly status?: number;

  constructor(message: string, { status, cause }: { status?: number; cause?: unknown } = {}) {
    super(message, { cause });
    this.status = status;
  }
}

export class RequestTimeout extends RequestError {
  override name = 'RequestTimeout';
}

/** Whether the same request may succeed later. Anything else needs the user, most often to sign in again. */
export function isTemporaryFailure(error: unknown): boolean {
  if (!(error instanceof RequestError)) return false;
  const { status } = error;
  return status === undefined || status === 408 || status === 429 || status >= 500;
}

/** `fetch`, with an answer that has come whole: the limit holds for its body too. */
export function fetchWithTimeout(
  url: string | URL,
  options: Omit<RequestInit, 'signal'> = {},
  timeoutMs = REQUEST_TIMEOUT_MS,
): Promise<Response> {
  return withinLimit(url, timeoutMs, async (signal) => {
    const { status, statusText, headers, body } = await fetch(url, { ...options, signal });
    const bytes = body && (await new Response(body).arrayBuffer());
    // Some statuses allow no body, not even an empty one.
    return new Response(bytes?.byteLength ? bytes : null, { status, statusText, headers });
  });
}

/** As `fetchWithTimeout`, without a body: some servers never end theirs. */
export function fetchHeaders(
  url: string | URL,
  options: Omit<RequestInit, 'signal'> = {},
  timeoutMs = REQUEST_TIMEOUT_MS,
): Promise<Response> {
  return withinLimit(url, timeoutMs, async (signal) => {
    const { status, statusText, headers, body } = await fetch(url, { ...options, signal });
    await body?.cancel();
    return new Response(null, { status, statusText, headers });
  });
}

async function withinLimit(
  url: string | URL,
  timeoutMs: number,
  run: (signal: AbortSignal) => Promise<Response>,
): Promise<Response> {
  // The host alone: the rest of an address can hold secrets, and errors are shown and logged.
  const { host } = new URL(url);
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), timeoutMs);
  try {
    return await run(controller.signal);
  } catch (cause) {
    if (controller.signal.aborted) {
      throw new RequestTimeout(`${host} did not answer within ${timeoutMs / 1000} seconds.`, { cause });
    }
    throw new RequestError(`${host} could not be reached: ${reasonOf(cause)}`, { cause });
  } finally {
    clearTimeout(timer);
  }
}
