import type { SessionToolContext } from '@zentrove/session-tools-core/context';
import { handleConfigValidate } from '@zentrove/session-tools-core/handlers/config-validate';
import { errorResponse, type SessionToolResult } from '@zentrove/session-tools-core/result';

export const CONFIG_TARGETS = [
  ...(['config', 'sources', 'statuses', 'preferences', 'permissions'] as const),
  ...(['tool-icons', 'all'] as const),
];

/** Only the app knows automations. */
export async function handleConfigTarget(
  context: SessionToolContext,
  input: { target: string; sourceSlug?: string },
): Promise<SessionToolResult> {
  const { target } = input;
  if (CONFIG_TARGETS.some((known) => known === target)) return handleConfigValidate(context, input);
  return errorResponse(`Unknown validation target: ${target}. Valid targets: ${CONFIG_TARGETS.join(', ')}`);
}
