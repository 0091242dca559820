import { cn, Tooltip, TooltipContent, TooltipTrigger } from '@zentrove/ui';
import type { SourceConnectionStatus } from '#contract';

interface SourceStatusIndicatorProps {
  status?: SourceConnectionStatus;
  /** What went wrong, for a connection that failed. */
  errorMessage?: string;
  size?: 'xs' | 'sm' | 'md';
  className?: string;
}

const STATUSES = {
  connected: {
    color: 'bg-success',
    title: 'Connected',
    text: 'Connected app is connected and working',
  },
  needs_auth: {
    color: 'bg-info',
    title: 'Needs Authentication',
    text: 'Connected app requires authentication to connect',
  },
  failed: {
    color: 'bg-destructive',
    title: 'Connection Failed',
    text: 'Failed to connect to this connected app',
  },
  untested: {
    color: 'bg-foreground/40',
    title: 'Not Tested',
    text: 'Connection has not been tested',
  },
  disabled: {
    color: 'bg-foreground/30',
    title: 'Disabled',
    text: 'This connected app is switched off',
  },
  local_disabled: {
    color: 'bg-foreground/30',
    title: 'Disabled',
    text: 'Local MCP servers are disabled in Settings',
  },
} satisfies Record<SourceConnectionStatus, object>;

const DOT_SIZES = { xs: 'size-[6px]', sm: 'size-[8px]', md: 'size-[10px]' };

/** A dot that tells whether a source is connected. */
export function SourceStatusIndicator({
  status = 'untested',
  errorMessage,
  size = 'sm',
  className,
}: SourceStatusIndicatorProps) {
  const { color, title, text } = STATUSES[status];
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <span
          role="img"
          aria-label={title}
          className={cn('relative inline-flex shrink-0', DOT_SIZES[size], className)}
        >
          {status === 'connected' && (
            <span
              className={cn(
                'absolute size-full animate-ping rounded-full opacity-75 [animation-duration:2s]',
                color,
              )}
            />
          )}
          <span className={cn('relative size-full rounded-full', color)} />
        </span>
      </TooltipTrigger>
      <TooltipContent side="top" className="max-w-[320px]">
        <div className="font-medium">{title}</div>
        <div className="line-clamp-6 wrap-anywhere text-foreground/70">
          {status === 'failed' && errorMessage ? `${text}: ${errorMessage}` : text}
        </div>
      </TooltipContent>
    </Tooltip>
  );
}
