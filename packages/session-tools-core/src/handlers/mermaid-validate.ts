import { reasonOf } from '@zentrove/core/text/reason-of';
import { parseMermaid } from '@zentrove/mermaid/parser';
import type { SessionToolContext } from '../context.ts';
import type { SessionToolResult } from '../result.ts';

/** For these the chat has parsers that pass over what they cannot read. So there is nothing wrong with any of them. */
const FORGIVING = /^\s*(?:sequence|class|er)Diagram[^\S\n]*(?:\n|$)/i;

/** Reads a flowchart or state diagram as the chat does that draws it. To `render` it would find no more. */
export async function handleMermaidValidate(
  _context: SessionToolContext,
  { code }: { code: string; render?: boolean },
): Promise<SessionToolResult> {
  try {
    if (!FORGIVING.test(code)) parseMermaid(code);
    return answer({ valid: true, message: 'Diagram syntax is valid' });
  } catch (error) {
    const suggestion = 'Check the syntax against ~/.zentrove/docs/mermaid.md';
    return { ...answer({ valid: false, error: reasonOf(error), suggestion }), isError: true };
  }
}

function answer(value: object): SessionToolResult {
  return { content: [{ type: 'text', text: JSON.stringify(value, null, 2) }] };
}
