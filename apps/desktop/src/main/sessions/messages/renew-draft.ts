import {
  createDraftApprovalMessage,
  parseDraftTransportEnvelope,
} from '@zentrove/core/requests/draft-envelope';
import { generateMessageId } from '#contract';
import { chooseAppLogo } from './draft-apps.ts';

export const createDraftId = () => `draft-${generateMessageId()}`;

/**
 * Writes a stored message that has brought a draft to the agent anew. Windows show the draft alone, and in the chat of a stranger
 * anything may stand around it. Gives nothing for any other message.
 */
export function renewDraftMessage(content: string): string | undefined {
  const draft = parseDraftTransportEnvelope(content)?.draft;
  if (!draft) return undefined;
  const ownLogo = chooseAppLogo(draft.medium);
  const appLogo = draft.appLogo === ownLogo ? ownLogo : undefined;
  return createDraftApprovalMessage({ ...draft, appLogo, requestId: createDraftId() });
}
