import type { DraftMessageMedium, DraftMessageState } from '@zentrove/core/requests/draft-message';
import { parseRecipientsList, toRecipientDetails } from '@zentrove/core/requests/draft-recipients';
import { ExactText } from '@zentrove/ui';
import { useId, useState } from 'react';
import { getRecipientsDisplayValue, getRecipientsInputValue } from './draft-titles.ts';

interface DraftRecipientsProps {
  draft: DraftMessageState;
  onChange: (draft: DraftMessageState) => void;
}

/** To whom a draft goes. A click opens the field for that, which closes when the user leaves it. */
export function DraftRecipients({ draft, onChange }: DraftRecipientsProps) {
  const [isOpen, setIsOpen] = useState(false);
  const fieldId = useId();
  if (!isOpen) {
    return (
      <button
        type="button"
        onClick={() => setIsOpen(true)}
        className="shrink-0 border-t border-border px-3 py-2 text-left -outline-offset-1 hover:bg-foreground/3"
      >
        <Recipients draft={draft} />
      </button>
    );
  }
  const changeTo = (to: string) => {
    const recipients = parseRecipientsList(to);
    onChange({ ...draft, to, recipients, recipientDetails: toRecipientDetails(recipients) });
  };
  return (
    <div className="grid shrink-0 grid-cols-[auto_1fr] gap-x-3 gap-y-1 border-t border-border px-3 py-2">
      <span className="text-muted-foreground">From</span>
      <span className="truncate">
        <ExactText>{draft.sender?.trim() || UNKNOWN_SENDERS[draft.medium]}</ExactText>
      </span>
      <label htmlFor={fieldId} className="text-muted-foreground">
        To
      </label>
      <textarea
        id={fieldId}
        rows={1}
        autoFocus
        value={getRecipientsInputValue(draft)}
        onChange={(event) => changeTo(event.target.value)}
        onBlur={() => setIsOpen(false)}
        className="field-sizing-content max-h-24 w-full resize-none bg-transparent wrap-anywhere outline-none"
      />
    </div>
  );
}

/** A name alone does not tell where a message goes. */
function Recipients({ draft }: { draft: DraftMessageState }) {
  const { medium, recipientDetails } = draft;
  const hasAddresses = medium !== 'slack' && recipientDetails.some(({ displayName }) => displayName?.trim());
  if (!hasAddresses) {
    const text = getRecipientsDisplayValue(draft).trim();
    return text ? (
      <span className={LINES}>
        <ExactText>{text}</ExactText>
      </span>
    ) : (
      <span className="text-muted-foreground">Recipients</span>
    );
  }
  return (
    <span className={LINES}>
      {recipientDetails.length > FEW && `${recipientDetails.length} people: `}
      {recipientDetails.slice(0, MOST_SHOWN).map(({ id, displayName }, index) => (
        <span key={id}>
          {index > 0 && ', '}
          {displayName?.trim() && (
            <>
              <ExactText>{displayName.trim()}</ExactText>{' '}
            </>
          )}
          <span className={displayName?.trim() && 'text-muted-foreground'}>
            <ExactText>{id}</ExactText>
          </span>
        </span>
      ))}
    </span>
  );
}

/** As many as one sees at a glance. */
const FEW = 3;
const LINES = 'line-clamp-3 wrap-anywhere';
/** More than fit into the lines. The field shows all. */
const MOST_SHOWN = 30;

const UNKNOWN_SENDERS: Record<DraftMessageMedium, string> = {
  email: 'Your e-mail address',
  slack: '@you',
  whatsapp: 'Your number',
  imessage: 'You',
  message: 'You',
};
