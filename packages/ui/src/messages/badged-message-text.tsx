import type { ContentBadge } from '@zentrove/core/messages/content-badge';
import { Fragment, type ReactNode } from 'react';
import { cn } from '../cn.ts';
import { LongText } from '../primitives/long-text.tsx';
import { TooltipProvider } from '../primitives/tooltip.tsx';
import { BADGE, BadgeGlyph, BadgeIcon, BadgeLabel } from './badge-parts.tsx';
import { BubbleFileBadge } from './file-badge.tsx';

interface BadgedMessageTextProps {
  text: string;
  badges: readonly ContentBadge[];
  onFileClick?: (path: string) => void;
}

/** The text as it was typed, with badges in place of what they stand for. */
export function BadgedMessageText({ text, badges, onFileClick }: BadgedMessageTextProps) {
  let end = 0;
  const parts: ReactNode[] = [];
  const addText = (run: string) => {
    if (run.trim()) parts.push(<LongText key={parts.length}>{run}</LongText>);
  };
  for (const badge of badges.toSorted((a, b) => a.start - b.start)) {
    addText(text.slice(end, badge.start));
    parts.push(<Fragment key={parts.length}>{drawBadge(badge, onFileClick)}</Fragment>);
    end = Math.max(end, badge.end);
  }
  addText(text.slice(end));
  return (
    <TooltipProvider>
      <p className="leading-[26px] wrap-anywhere whitespace-pre-wrap [unicode-bidi:plaintext]">{parts}</p>
    </TooltipProvider>
  );
}

function drawBadge(badge: ContentBadge, onFileClick?: (path: string) => void): ReactNode {
  switch (badge.type) {
    case 'context':
      return <BubbleContextBadge badge={badge} />;
    case 'command':
      return <BubbleCommandBadge badge={badge} />;
    case 'file':
    case 'folder':
      return <BubbleFileBadge badge={badge} onFileClick={onFileClick} />;
    default:
      return <BubbleMentionBadge badge={badge} />;
  }
}

function BubbleMentionBadge({ badge: { type, label, iconDataUrl } }: { badge: ContentBadge }) {
  return (
    <span className={BADGE}>
      <BadgeIcon iconDataUrl={iconDataUrl}>
        <BadgeGlyph>{type === 'skill' ? '✦' : '⊕'}</BadgeGlyph>
      </BadgeIcon>
      <BadgeLabel>{label}</BadgeLabel>
    </span>
  );
}

function BubbleCommandBadge({ badge: { label } }: { badge: ContentBadge }) {
  return (
    <span className={BADGE}>
      <BadgeGlyph>/</BadgeGlyph>
      <BadgeLabel>{label}</BadgeLabel>
    </span>
  );
}

function BubbleContextBadge({ badge }: { badge: ContentBadge }) {
  return (
    <span title="Context badge" className={cn(BADGE, 'text-muted-foreground')}>
      <BadgeIcon iconDataUrl={badge.iconDataUrl}>
        <span aria-hidden>⚙</span>
      </BadgeIcon>
      <BadgeLabel>{badge.collapsedLabel || badge.label}</BadgeLabel>
    </span>
  );
}
