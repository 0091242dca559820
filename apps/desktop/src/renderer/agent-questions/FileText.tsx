import { ExactText } from '@zentrove/ui';
import { useState } from 'react';
import { excerptText } from './text-excerpt.ts';

/** A text that goes into a file, or leaves it: where it begins and ends, and on request all of it. */
export function FileText({
  text,
  startLines,
  endLines,
}: {
  text: string;
  startLines: number;
  endLines: number;
}) {
  const [isWhole, setIsWhole] = useState(false);
  const { start, between, end } = excerptText(text, startLines, endLines);
  if (isWhole || !between) {
    return (
      <pre className={CODE}>
        <ExactText isWhole>{isWhole ? text : start}</ExactText>
      </pre>
    );
  }
  return (
    <>
      <pre className={CODE}>
        <ExactText isWhole>{start}</ExactText>
      </pre>
      <button
        type="button"
        onClick={() => setIsWhole(true)}
        className="block rounded-sm text-xs text-muted-foreground select-none hover:text-foreground"
      >
        … {between}
      </button>
      <pre className={CODE}>
        <ExactText isWhole>{end}</ExactText>
      </pre>
    </>
  );
}

const CODE = 'font-mono text-xs wrap-anywhere whitespace-pre-wrap';
