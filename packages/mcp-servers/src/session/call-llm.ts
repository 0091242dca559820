import { existsSync } from 'node:fs';
import { getDefaultSummarizationModel } from '@zentrove/core/models/models';
import type { SessionToolContext } from '@zentrove/session-tools-core/context';
import { errorResponse, type SessionToolResult, successResponse } from '@zentrove/session-tools-core/result';
import { checkLlmInput, type LlmToolInput } from '@zentrove/shared/agent/session-tools/llm-input';
import { findApiAccess } from '@zentrove/shared/agent/session-tools/llm-query';
import { askDirectly } from '@zentrove/shared/agent/session-tools/llm-tool';
import { OUTPUT_FORMATS, type OutputSchema } from '@zentrove/shared/agent/session-tools/output-formats';
import { ToolFailure } from '@zentrove/shared/agent/session-tools/tool-answer';

export async function handleCallLlm(
  context: SessionToolContext,
  input: LlmToolInput,
): Promise<SessionToolResult> {
  try {
    checkLlmInput({ ...input, prompt: String(input.prompt ?? '') });
    return successResponse((await context.callLlm?.(input)) || '(Empty response)');
  } catch (error) {
    if (error instanceof ToolFailure) return errorResponse(error.message || 'Unknown error calling LLM');
    throw error;
  }
}

/** Asks a model with the key of this process. */
export async function callLlm(input: LlmToolInput): Promise<string> {
  const access = findApiAccess(process.env);
  if (!access) {
    throw new ToolFailure('No ANTHROPIC_API_KEY environment variable set. Cannot call secondary LLM.');
  }
  const attachments = input.attachments?.map((one) => (typeof one === 'string' ? { path: one } : one)) ?? [];
  const missing = attachments.find(({ path }) => !existsSync(path));
  if (missing) throw new ToolFailure(`Attachment not found: ${missing.path}`);
  const { model = getDefaultSummarizationModel(), outputFormat, outputSchema } = input;
  const schema = outputSchema ?? (outputFormat && getOutputFormatSchema(outputFormat));
  return askDirectly({ ...input, model, attachments, schema }, access);
}

function getOutputFormatSchema(name: string): OutputSchema {
  const schema = Object.entries<OutputSchema>(OUTPUT_FORMATS).find(([format]) => format === name)?.[1];
  if (schema) return schema;
  const names = Object.keys(OUTPUT_FORMATS).join(', ');
  throw new ToolFailure(`There is no outputFormat "${name}". Use one of: ${names}`);
}
