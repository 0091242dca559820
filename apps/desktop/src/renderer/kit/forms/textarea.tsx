import { cn } from '@zentrove/ui';
import type { ComponentProps } from 'react';
import { FIELD } from './input.tsx';

/** Grows with its text. */
export function Textarea({ className, ...rest }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="textarea"
      className={cn(FIELD, 'field-sizing-content min-h-16 resize-none py-2 dark:bg-foreground/3', className)}
      {...rest}
    />
  );
}
