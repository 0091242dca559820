import { cn } from '@zentrove/ui';
import { Children, isValidElement, type ReactNode } from 'react';
import { explainError } from './explain-error.ts';
import { InfoState } from './info-state.tsx';
import { TINTED_TEXT } from './tinted-text.ts';

export interface Info_GroupedListProps {
  /** The groups. */
  children: ReactNode;
  loading?: boolean;
  error?: string;
  /** Shown when no group has an item. */
  empty?: string;
  className?: string;
}

export function Info_GroupedList({ children, loading, error, empty, className }: Info_GroupedListProps) {
  if (loading) return <InfoState isLoading className={className} />;
  if (error) return <InfoState isError text={explainError(error, 'tools')} className={className} />;
  if (empty && !Children.toArray(children).some(hasItems)) {
    return <InfoState text={empty} className={className} />;
  }
  return <div className={cn('divide-y divide-border', className)}>{children}</div>;
}

function hasItems(child: ReactNode): boolean {
  return (
    isValidElement<Info_GroupedListGroupProps>(child) &&
    child.type === Group &&
    Children.toArray(child.props.children).length > 0
  );
}

const HEADERS = {
  success: `bg-success/5 ${TINTED_TEXT.success}`,
  info: `bg-info/5 ${TINTED_TEXT.info}`,
  warning: `bg-info/5 ${TINTED_TEXT.info}`,
  muted: 'bg-foreground/5 text-muted-foreground',
};

export interface Info_GroupedListGroupProps {
  label: string;
  variant: keyof typeof HEADERS;
  count?: number;
  /** The items. Without any, the group is not shown. */
  children: ReactNode;
  className?: string;
}

function Group({ label, variant, count, children, className }: Info_GroupedListGroupProps) {
  if (Children.toArray(children).length === 0) return null;
  return (
    <div className={className}>
      <h4
        className={cn(
          'px-4 py-2 text-xs font-semibold tracking-wider wrap-anywhere uppercase',
          HEADERS[variant],
        )}
      >
        {label}
        {count !== undefined && ` (${count})`}
      </h4>
      <div className="divide-y divide-border/50">{children}</div>
    </div>
  );
}

export interface Info_GroupedListItemProps {
  children: ReactNode;
  className?: string;
}

function Item({ children, className }: Info_GroupedListItemProps) {
  return <div className={cn('px-4 py-2 wrap-anywhere', className)}>{children}</div>;
}

Info_GroupedList.Group = Group;
Info_GroupedList.Item = Item;
