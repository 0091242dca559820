import { hideSecrets } from '@zentrove/shared/auth/token-request';

/** Where a question to a model goes, and what opens the door there. */
export interface ModelAccess {
  /** Absent for Anthropic's own endpoint. */
  baseUrl?: string | null;
  key: string;
  sentAs: 'x-api-key' | 'bearer';
}

/** For servers that ask for no key. */
export const NO_KEY = 'ollama';

const TIME_LIMIT_MS = 60_000;

/** Asks a model for a word or two. Fails, with all that is known of the reason, when it cannot serve an agent. */
export async function probeModel({ baseUrl, key, sentAs }: ModelAccess, model: string): Promise<void> {
  const { default: Anthropic } = await import('@anthropic-ai/sdk');
  // The environment may name another address or another key, and neither belongs to this one.
  const client = new Anthropic({
    apiKey: key,
    authToken: sentAs === 'bearer' ? key : null,
    baseURL: baseUrl || null,
    logLevel: 'off',
  });
  const signal = AbortSignal.timeout(TIME_LIMIT_MS);
  try {
    const answer = await client.messages.create(
      {
        model,
        max_tokens: 16,
        messages: [{ role: 'user', content: 'hi' }],
        // A model that cannot use tools refuses this.
        tools: [
          {
            name: 'test_tool',
            description: 'Test tool for validation',
            input_schema: { type: 'object', properties: {} },
          },
        ],
      },
      { signal },
    );
    // Any web server may answer with a page.
    if (typeof answer !== 'object') throw new Error('The server gives no answer of a model. Check the URL.');
  } catch (error) {
    if (signal.aborted) {
      throw new Error(`The server did not answer within ${TIME_LIMIT_MS / 1000} seconds.`, { cause: error });
    }
    throw new Error(hideSecrets(describeWithCauses(error), [key]), { cause: error });
  }
}

/** What answers a failure whose text matches. The first match counts. */
export type FailureAnswers = readonly (readonly [RegExp, string])[];

const UNREACHABLE = [
  /econnrefused|enotfound|fetch failed/i,
  'Cannot connect to API server. Check the URL and ensure the server is running.',
] as const;

/** That no server was reached has the same answer everywhere. */
export function answerFailure(text: string, answers: FailureAnswers): string | undefined {
  return [UNREACHABLE, ...answers].find(([pattern]) => pattern.test(text))?.[1];
}

/** The client itself only says that it has no connection. */
function describeWithCauses(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { cause, message } = error;
  // With several addresses tried, only the code tells something.
  const text = message || ('code' in error ? String(error.code) : error.name);
  return cause instanceof Error ? `${text.replace(/\.$/, '')}: ${describeWithCauses(cause)}` : text;
}
