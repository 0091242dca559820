import { reasonOf } from '@zentrove/core/text/reason-of';

// Requests to other computers, none of which can wait for ever.

const REQUEST_TIMEOUT_MS = 30_000;
export const LOGO_TIMEOUT_MS = 5_000;

type Options = Omit<RequestInit, 'signal'>;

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
  options?: Options,
  timeoutMs?: number,
): Promise<Response> {
  return request(url, options, timeoutMs, async (body) => {
    const bytes = await new Response(body).arrayBuffer();
    // Some statuses allow no body, not even an empty one.
    return bytes.byteLength ? bytes : null;
  });
}

/** As `fetchWithTimeout`, without a body: some servers never end theirs. */
export function fetchHeaders(url: string | URL, options?: Options, timeoutMs?: number): Promise<Response> {
  return request(url, options, timeoutMs, async (body) => {
    await body?.cancel();
    return null;
  });
}

async function request(
  url: string | URL,
  options: Options = {},
  timeoutMs = REQUEST_TIMEOUT_MS,
  takeBody: (body: Response['body']) => Promise<ArrayBuffer | null>,
): Promise<Response> {
  // The host alone: the rest of an address can hold secrets, and errors are shown and logged.
  const { host } = new URL(url);
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), timeoutMs);
  try {
    const { status, statusText, headers, body } = await fetch(url, { ...options, signal: controller.signal });
    return new Response(await takeBody(body), { status, statusText, headers });
  } catch (cause) {
    if (controller.signal.aborted) {
      throw new RequestTimeout(`${host} did not answer within ${timeoutMs / 1000} seconds.`, { cause });
    }
    throw new RequestError(`${host} could not be reached: ${reasonOf(cause)}`, { cause });
  } finally {
    clearTimeout(timer);
  }
}
