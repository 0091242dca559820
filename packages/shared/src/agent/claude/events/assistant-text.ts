import type { SDKAssistantMessage } from '@anthropic-ai/claude-agent-sdk';

/** Gives what a message of the model says in words. */
export function getAssistantText({ message }: SDKAssistantMessage): string {
  return message.content.map((block) => (block.type === 'text' ? block.text : '')).join('');
}
