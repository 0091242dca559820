import { cn, Tooltip, TooltipContent, TooltipTrigger } from '@zentrove/ui';
import type { ReactNode } from 'react';

interface EntityListBadgeProps {
  children: ReactNode;
  /** The classes of its colours. */
  colorClass: string;
  /** A square that holds an icon, in place of text. */
  isIcon?: boolean;
  tooltip?: ReactNode;
}

/** Says one thing about the entity of a row. */
export function EntityListBadge({ children, colorClass, isIcon = false, tooltip }: EntityListBadgeProps) {
  const badge = (
    <span
      className={cn(
        'inline-flex h-[18px] shrink-0 items-center justify-center rounded-[4px] text-[10px] font-medium whitespace-nowrap [&_svg]:size-[12px]',
        isIcon ? 'w-[18px]' : 'px-1.5',
        colorClass,
      )}
    >
      {children}
    </span>
  );
  if (!tooltip) return badge;
  return (
    <Tooltip>
      <TooltipTrigger asChild>{badge}</TooltipTrigger>
      <TooltipContent>{tooltip}</TooltipContent>
    </Tooltip>
  );
}
