import { Check, Copy } from 'lucide-react';
import { cn } from '../cn.ts';
import { useCopy } from '../primitives/use-copy.ts';
import { HEADER_BUTTON } from './preview-header.tsx';

/** Copies a text to the clipboard and confirms it for a moment. */
export function CopyButton({
  content,
  title = 'Copy',
  className,
}: {
  content: string;
  title?: string;
  className?: string;
}) {
  const { isCopied, copy } = useCopy();
  return (
    <button
      type="button"
      title={isCopied ? 'Copied!' : title}
      onClick={() => content && void copy(content)}
      className={cn(HEADER_BUTTON, className)}
    >
      {isCopied ? <Check className="size-[14px] text-success" /> : <Copy className="size-[14px]" />}
    </button>
  );
}
