import { getDefaultModelForConnection } from '@zentrove/core/models/llm-connection';
import { reasonOf } from '@zentrove/core/text/reason-of';
import { ipcLog } from '../logger.ts';
import { answerFailure, type FailureAnswers, type ModelAccess, NO_KEY, probeModel } from './model-probe.ts';

// Tries out what the user has typed in, before it is saved.

const MODEL_ROUTER_HOST = 'openrouter.ai';
/** Services that know the models by Anthropic's own names. */
const HOSTS_WITH_ANTHROPIC_MODELS = [MODEL_ROUTER_HOST, 'ai-gateway.vercel.sh'];

export async function testApiConnection(
  typedKey: string,
  typedUrl = '',
  typedModels: string[] = [],
): Promise<void> {
  const { key, baseUrl, models } = trimInput(typedKey, typedUrl, typedModels);
  if (!key && !baseUrl) throw new Error('API key is required');
  const access: ModelAccess = baseUrl
    ? { baseUrl, key: key || NO_KEY, sentAs: 'bearer' }
    : { key, sentAs: 'x-api-key' };
  await probeModels(access, models);
  if (models.length > 0) return;

  if (baseUrl && !HOSTS_WITH_ANTHROPIC_MODELS.some((host) => leadsTo(baseUrl, host))) {
    throw new Error('Please specify a model for custom endpoints');
  }
  const model = getDefaultModelForConnection('anthropic');
  try {
    await probeModel(access, model);
  } catch (error) {
    const text = reasonOf(error);
    ipcLog.info(`[testApiConnection] Error: ${text.slice(0, 500)}`);
    throw new Error(answerFailure(text, describeFailures(model)) ?? text.slice(0, 300), { cause: error });
  }
}

export function trimInput(key: string, baseUrl: string, models: string[]) {
  return {
    key: key.trim(),
    baseUrl: baseUrl.trim(),
    models: models.map((model) => model.trim()).filter(Boolean),
  };
}

/** Tries one model after the other, up to the first that fails. */
export async function probeModels(access: ModelAccess, models: string[]): Promise<void> {
  for (const model of models) {
    try {
      await probeModel(access, model);
    } catch (error) {
      const reason = reasonOf(error);
      throw new Error(`Model "${model}" failed validation: ${reason.slice(0, 300)}`, { cause: error });
    }
  }
}

function describeFailures(model: string): FailureAnswers {
  return [
    [
      /^(?![^]*model)[^]*404/i,
      'Endpoint not found. Ensure the server supports the Anthropic Messages API (/v1/messages). For Ollama, version 0.14+ is required.',
    ],
    [/401|unauthorized|authentication/i, 'Invalid API key'],
    [
      /data policy|privacy/i,
      `Data policy restriction. Configure your privacy settings at ${MODEL_ROUTER_HOST}/settings/privacy`,
    ],
    [
      /tool_use is not supported|function calling not available|^(?=[^]*tool)(?=[^]*(?:not|doesn't))[^]*support/i,
      `Model "${model}" does not support tool/function calling. Zentrove requires a model with tool support (e.g. Claude, GPT-4, Gemini).`,
    ],
    [
      /model not found|is not a valid model|invalid model|404/i,
      'Could not access the default model. Check your API key permissions and billing.',
    ],
  ];
}

function leadsTo(baseUrl: string, host: string): boolean {
  return URL.canParse(baseUrl) && `.${new URL(baseUrl).hostname}`.endsWith(`.${host}`);
}
