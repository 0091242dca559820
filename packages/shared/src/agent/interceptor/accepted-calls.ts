import { isRecord } from '@zentrove/core/json/is-record';
import { mayBeClaude } from '@zentrove/core/models/models';
import { listBlocks } from './message-blocks.ts';

/**
 * A weak model may call "functions.Bash", or pass a text or a list. Services refuse such a call in each later request, and the chat
 * could not go on. Claude's service also refuses ids such as "functions.Bash:0" from a chat that began with another model. That
 * model's own service may need them unchanged.
 */
export function adaptCalls({ model, messages }: Record<string, unknown>): void {
  const isForClaude = mayBeClaude(model);
  for (const block of listBlocks(messages)) {
    for (const key of ['id', 'tool_use_id']) {
      if (isForClaude && key in block) block[key] = toAcceptedName(block[key]);
    }
    if (block.type !== 'tool_use') continue;
    if (!isRecord(block.input)) block.input = {};
    block.name = toAcceptedName(block.name) || 'unknown';
  }
}

function toAcceptedName(name: unknown): string {
  return String(name).replace(/[^\w-]/g, '_');
}
