import { isRecord } from '@zentrove/core/json/is-record';

/** How the SDK's request for a summary of the conversation ends. */
const SUMMARY_PROMPT = 'Tool calls will be rejected and you will fail the task.';

/**
 * Replaces the refusal of a summary by a plain one. The SDK has its own words for many refusals, such as "Credit balance is too low",
 * and would replace the whole conversation with them. The reason has been noted for the user before.
 */
export async function hideReasonForNoSummary(response: Response, body: unknown): Promise<Response> {
  if (!isFinal(response) || !asksForSummary(body, response.status)) return response;
  // The SDK then leaves out the oldest messages, or wants a shorter summary, and asks again.
  if (/prompt is too long|exceed context limit/i.test(await response.clone().text())) return response;
  const error = { type: 'invalid_request_error', message: 'No summary' };
  return Response.json({ type: 'error', error }, { status: 400 });
}

/** The SDK repeats other requests. */
function isFinal({ status, headers }: Response): boolean {
  return status === 429
    ? headers.get('anthropic-ratelimit-unified-status') === 'rejected'
    : status >= 400 && status < 500;
}

function asksForSummary(body: unknown, status: number): boolean {
  const { messages, stream } = typeof body === 'string' ? JSON.parse(body) : {};
  // The SDK then asks again without a stream.
  if (status === 404 && stream === true) return false;
  const last: unknown = Array.isArray(messages) ? messages.at(-1) : undefined;
  const block: unknown = isRecord(last) ? [last.content].flat().at(-1) : undefined;
  const text = isRecord(block) ? block.text : block;
  return typeof text === 'string' && text.trimEnd().endsWith(SUMMARY_PROMPT);
}
