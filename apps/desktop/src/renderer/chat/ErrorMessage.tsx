import { LongText } from '@zentrove/ui';
import { CircleAlert } from 'lucide-react';
import type { Message } from '#contract';

/** A failure: what happened, what can be done about it, and for those who look closer, the details. */
export function ErrorMessage({ message }: { message: Message }) {
  const { content, errorTitle, errorDetails = [], errorCanRetry } = message;
  // The content of a titled error begins with the title.
  const text = errorTitle ? content.replace(`${errorTitle}: `, '') : content;
  return (
    <article
      aria-label="Error"
      className="mt-5 flex gap-3 rounded-xl bg-destructive/6 px-4 py-3 wrap-anywhere ring-1 ring-destructive/20 ring-inset"
    >
      <CircleAlert aria-hidden className="mt-1 size-4 shrink-0 text-destructive" />
      <div className="min-w-0">
        {errorTitle && <p className="font-medium">{errorTitle}</p>}
        <p className="whitespace-pre-wrap">
          <LongText>{text}</LongText>
        </p>
        {errorCanRetry && <p className="text-muted-foreground">You can send your message again.</p>}
        {errorDetails.length > 0 && (
          <details className="mt-2 text-sm text-muted-foreground">
            <summary className="w-fit cursor-default rounded select-none hover:text-foreground">
              Technical details
            </summary>
            <p className="mt-1 font-mono text-xs whitespace-pre-wrap">{errorDetails.join('\n')}</p>
          </details>
        )}
      </div>
    </article>
  );
}
