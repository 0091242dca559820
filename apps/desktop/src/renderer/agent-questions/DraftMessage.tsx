import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import { ExactText } from '@zentrove/ui';
import { useId } from 'react';
import type { DraftMessageResponse } from '#contract';
import { Button } from '../kit/buttons/button.tsx';
import { QuestionCard } from './QuestionCard.tsx';
import { useIsSettled } from './useIsSettled.ts';

interface DraftMessageProps {
  draft: DraftMessageRequest;
  onResponse: (response: DraftMessageResponse) => void;
}

/** A message that the agent has written for the user, who has it sent or lets it go. */
export function DraftMessage({ draft, onResponse }: DraftMessageProps) {
  const { appName, to, subject, message } = draft;
  const titleId = useId();
  const isSettled = useIsSettled();
  return (
    <QuestionCard aria-labelledby={titleId}>
      <h3 id={titleId} className="truncate font-semibold">
        Draft for <ExactText>{appName}</ExactText>
      </h3>
      <div
        role="group"
        aria-label="Draft"
        tabIndex={0}
        className="my-2 min-h-0 overflow-y-auto whitespace-pre-wrap wrap-anywhere"
      >
        <dl>
          <dt className="text-xs text-muted-foreground">To</dt>
          <dd>
            <ExactText isWhole>{to}</ExactText>
          </dd>
          {subject && (
            <>
              <dt className="mt-2 text-xs text-muted-foreground">Subject</dt>
              <dd>
                <ExactText isWhole>{subject}</ExactText>
              </dd>
            </>
          )}
          <dt className="mt-2 text-xs text-muted-foreground">Message</dt>
          <dd>
            <ExactText isWhole>{message}</ExactText>
          </dd>
        </dl>
      </div>
      <div className="flex shrink-0 justify-end gap-2">
        <Button variant="outline" onClick={() => onResponse({ type: 'draft_message', outcome: 'cancelled' })}>
          Dismiss
        </Button>
        <Button
          disabled={!isSettled}
          onClick={() => onResponse({ type: 'draft_message', outcome: 'approved', draft })}
        >
          Send
        </Button>
      </div>
    </QuestionCard>
  );
}
