import './messages.css';
import { cn } from '../cn.ts';
import { Markdown } from '../markdown/markdown.tsx';

const QUIET = 'border border-muted bg-muted/30 text-muted-foreground';

const LOOKS = {
  error:
    'bg-destructive/3 text-[color-mix(in_oklab,var(--destructive)_70%,var(--foreground))] shadow-tinted [--shadow-color:var(--destructive)]',
  warning:
    'bg-info/3 text-[color-mix(in_oklab,var(--info)_55%,var(--foreground))] shadow-tinted [--shadow-color:var(--info)]',
  info: QUIET,
  system: QUIET,
};

export interface SystemMessageProps {
  /** Markdown. */
  content: string;
  type: keyof typeof LOOKS;
  className?: string;
}

/** A short note between the messages. */
export function SystemMessage({ content, type, className }: SystemMessageProps) {
  return (
    <div className={cn('px-[16px] py-[8px]', className)}>
      <div className={cn('rounded-[8px] px-3 py-2 text-sm', LOOKS[type])}>
        <Markdown>{content}</Markdown>
      </div>
    </div>
  );
}
