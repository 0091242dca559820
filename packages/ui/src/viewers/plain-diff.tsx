import { useEffect } from 'react';
import { cn } from '../cn.ts';
import { LongText } from '../primitives/long-text.tsx';

interface PlainDiffProps {
  text: string;
  onReady?: () => void;
  className?: string;
}

/** Stands in for a diff that cannot be drawn. */
export function PlainDiff({ text, onReady, className }: PlainDiffProps) {
  useEffect(() => {
    onReady?.();
  }, [text, onReady]);
  return (
    <pre
      className={cn(
        'bg-background p-4 font-mono text-[13px] leading-[1.6] wrap-anywhere whitespace-pre-wrap text-muted-foreground',
        className,
      )}
    >
      {text ? <LongText>{text}</LongText> : '(empty diff)'}
    </pre>
  );
}
