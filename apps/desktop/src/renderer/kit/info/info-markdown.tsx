import { cn, DocumentFormattedMarkdownOverlay, FullscreenButton, Markdown } from '@zentrove/ui';
import { useState } from 'react';

/** The letters of such a heading stand lower in their line. */
const STARTS_WITH_HEADING = /^\s*#{1,3}\s/;

export interface Info_MarkdownProps {
  /** Markdown. */
  children: string;
  /** In pixels. What is longer scrolls. */
  maxHeight?: number;
  mode?: 'minimal' | 'full';
  /** Offers to show the text in the whole window. */
  fullscreen?: boolean;
  className?: string;
}

export function Info_Markdown({
  children: text,
  maxHeight,
  mode = 'minimal',
  fullscreen = false,
  className,
}: Info_MarkdownProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className={cn('group/frame relative', className)}>
      <div
        className={cn(
          'px-6 pb-3 -outline-offset-2',
          !STARTS_WITH_HEADING.test(text) && 'pt-1',
          maxHeight && 'overflow-y-auto',
        )}
        style={{ maxHeight }}
        // So that the keyboard can scroll it.
        tabIndex={maxHeight ? 0 : undefined}
      >
        <Markdown mode={mode} className="pt-2.5">
          {text}
        </Markdown>
      </div>
      {fullscreen && (
        <>
          <div className="absolute top-2 right-2 rounded-[6px] group-hover/frame:bg-background has-focus-visible:bg-background">
            <FullscreenButton onClick={() => setIsOpen(true)} />
          </div>
          <DocumentFormattedMarkdownOverlay content={text} isOpen={isOpen} onClose={() => setIsOpen(false)} />
        </>
      )}
    </div>
  );
}
