import type { DraftMessageState, DraftRecipient } from '@zentrove/core/requests/draft-message';
import { parseRecipientsList } from '@zentrove/core/requests/draft-recipients';
import { humanizeSlackMentions } from '@zentrove/core/requests/slack-mentions';

/** Gives those who get the message, with the names that are known. */
export function listRecipients({ recipients, recipientDetails }: DraftMessageState): DraftRecipient[] {
  const known = new Map(recipientDetails.map((recipient) => [recipient.id, recipient]));
  return recipients.map((id) => known.get(id) ?? { id });
}

/** Gives the recipients as they stand in the field for them: as the user has typed them. The agent may have written others there. */
export function getRecipientsInputValue({ to, recipients }: DraftMessageState): string {
  return parseRecipientsList(to).join() === recipients.join() ? to : recipients.join(', ');
}

/** Gives the recipients by their names, where these are known. */
export function getRecipientsDisplayValue(draft: DraftMessageState): string {
  return listRecipients(draft)
    .map(({ id, displayName }) => displayName?.trim() || id)
    .join(', ');
}

/** Names a draft on its card: "Ann, Bob - The roses". */
export function getDraftHeaderTitle(draft: DraftMessageState): string {
  const recipients = getRecipientsDisplayValue(draft).trim();
  const subject = draft.subject?.trim() ?? '';
  if (draft.medium === 'email' && recipients && subject) return `${recipients} - ${subject}`;
  return subject || recipients || 'New message';
}

/** Names a message that the user has let go: "To Ann, Bob - The roses". */
export function getSentDraftTitle(draft: DraftMessageState): string {
  const recipients = getRecipientsDisplayValue(draft).trim() || 'recipient';
  const text = toReadableDraft(draft).message.slice(0, 1000).replaceAll(/\s+/g, ' ').trim();
  return `To ${recipients} - ${draft.subject?.trim() || text || 'Message'}`;
}

/** Gives a draft that was sent as people read it. */
export function toReadableDraft(draft: DraftMessageState): DraftMessageState {
  if (draft.medium !== 'slack') return draft;
  return { ...draft, message: humanizeSlackMentions(draft.message, draft.recipientDetails) };
}
