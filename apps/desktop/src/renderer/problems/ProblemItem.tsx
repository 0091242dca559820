import { cn } from '@zentrove/ui';
import { CircleAlert, TriangleAlert } from 'lucide-react';
import type { Problem } from '#contract';
import { getLinkBridge } from '../links/link-calls.ts';

export function ProblemItem({ title, text, file, losesWork = false }: Problem) {
  const Icon = losesWork ? CircleAlert : TriangleAlert;
  return (
    <li
      className={cn(
        'flex gap-2.5 rounded-lg bg-[color-mix(in_oklab,var(--kind)_8%,var(--background))] px-3 py-2 ring-1 ring-(--kind)/20 ring-inset',
        losesWork ? '[--kind:var(--destructive)]' : '[--kind:var(--info)]',
      )}
    >
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-(--kind)" />
      <p className="min-w-0 flex-1 wrap-anywhere">
        <strong className="font-semibold">{title}</strong>{' '}
        <span className="text-muted-foreground">{text}</span>
      </p>
      {file && (
        <button
          type="button"
          onClick={() => void getLinkBridge().openFileExternal(file)}
          className="shrink-0 self-start rounded-sm px-1 underline-offset-2 hover:underline"
        >
          Edit File
        </button>
      )}
    </li>
  );
}
