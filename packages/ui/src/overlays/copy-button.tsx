import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { cn } from '../cn.ts';
import { HEADER_BUTTON } from './preview-header.tsx';

const CONFIRMATION_MS = 2000;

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
  const [copiedAt, setCopiedAt] = useState<number>();

  useEffect(() => {
    if (!copiedAt) return;
    const timer = setTimeout(() => setCopiedAt(undefined), CONFIRMATION_MS);
    return () => clearTimeout(timer);
  }, [copiedAt]);

  async function copy() {
    if (!content) return;
    try {
      await navigator.clipboard.writeText(content);
      setCopiedAt(Date.now());
    } catch (error) {
      console.error('Failed to copy:', error);
    }
  }

  return (
    <button
      type="button"
      title={copiedAt ? 'Copied!' : title}
      onClick={() => void copy()}
      className={cn(HEADER_BUTTON, className)}
    >
      {copiedAt ? <Check className="size-[14px] text-success" /> : <Copy className="size-[14px]" />}
    </button>
  );
}
