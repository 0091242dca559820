import { cn } from '@zentrove/ui';
import { LoaderCircle } from 'lucide-react';

/** Shows that something is going on, as large as the text around it. Its neighbours say what. */
export function Spinner({ className }: { className?: string }) {
  return <LoaderCircle aria-hidden className={cn('size-[1em] motion-safe:animate-spin', className)} />;
}
