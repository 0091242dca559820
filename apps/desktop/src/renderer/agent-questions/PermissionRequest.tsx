import { Check, ShieldQuestionMark, X } from 'lucide-react';
import { useId, useLayoutEffect, useRef } from 'react';
import type { PermissionRequest as PermissionRequestRecord } from '#contract';
import { Button } from '../kit/buttons/button.tsx';

interface PermissionRequestProps {
  request: PermissionRequestRecord;
  onResponse: (allowed: boolean) => void;
}

/** Asks whether one tool call of the agent may run. */
export function PermissionRequest({ request, onResponse }: PermissionRequestProps) {
  const { toolName, command, description } = request;
  const cardRef = useFocusWhileShown();
  const titleId = useId();
  const detailsId = useId();

  return (
    <div
      ref={cardRef}
      role="group"
      aria-labelledby={titleId}
      aria-describedby={detailsId}
      tabIndex={-1}
      className="rounded-2xl bg-input p-4 shadow-minimal ring-1 ring-info/50 outline-none starting:translate-y-1 starting:opacity-0 motion-safe:transition motion-safe:duration-150"
    >
      <h3 id={titleId} className="flex items-center gap-2 font-semibold">
        <ShieldQuestionMark aria-hidden className="size-4 text-info" />
        Permission Required
        <span className="font-normal text-muted-foreground">{toolName}</span>
      </h3>
      <div id={detailsId}>
        {/* The description of a command repeats it. */}
        {!(command && description.includes(command)) && (
          <p className="mt-2 wrap-anywhere text-muted-foreground">{description}</p>
        )}
        {command && (
          <pre
            tabIndex={0}
            className="mt-3 max-h-[min(12rem,30vh)] overflow-y-auto rounded-lg bg-foreground/5 px-3 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap"
          >
            {command}
          </pre>
        )}
      </div>
      <div className="mt-3 flex gap-2">
        <Button onClick={() => onResponse(true)}>
          <Check aria-hidden />
          Allow
        </Button>
        <Button variant="outline" onClick={() => onResponse(false)}>
          <X aria-hidden />
          Deny
        </Button>
      </div>
    </div>
  );
}

/**
 * Takes the focus and gives it back. It goes to the card and not to a button: a user who is typing when the question
 * comes up must not answer it with the next key.
 */
function useFocusWhileShown() {
  const cardRef = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const card = cardRef.current;
    const previous = document.activeElement;
    card?.focus();
    return () => {
      if (card?.contains(document.activeElement) && previous instanceof HTMLElement) previous.focus();
    };
  }, []);
  return cardRef;
}
