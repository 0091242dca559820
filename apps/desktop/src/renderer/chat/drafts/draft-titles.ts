import type { DraftMessageState } from '@zentrove/core/requests/draft-message';
import { humanizeSlackMentions } from '@zentrove/core/requests/slack-mentions';

/** Gives the recipients as they stand in the field for them. */
export function getRecipientsInputValue({ to, recipients }: DraftMessageState): string {
  return to.trim() ? to : recipients.join(', ');
}

/** Gives the recipients by their names, where these are known. */
export function getRecipientsDisplayValue(draft: DraftMessageState): string {
  const { medium, recipientDetails } = draft;
  const names = recipientDetails.map(({ id, displayName }) => displayName?.trim() || id).filter(Boolean);
  if (names.length > 0) return names.join(', ');
  const written = getRecipientsInputValue(draft);
  return medium === 'slack' ? humanizeSlackMentions(written, recipientDetails) : written;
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
