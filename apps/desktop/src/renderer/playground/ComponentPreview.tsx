import { cn, PlatformProvider, TooltipProvider } from '@zentrove/ui';
import { Fragment, useMemo, useState, type ComponentType } from 'react';
import { EscapeInterruptProvider } from '../composer/EscapeInterruptContext.tsx';
import { Button } from '../kit/buttons/button.tsx';
import { ModalProvider } from '../kit/dialogs/ModalContext.tsx';
import { ErrorBoundary } from '../kit/display/ErrorBoundary.tsx';
import { mockPlatformActions } from './mocks.ts';
import type { ComponentEntry, PropValues } from './registry/types.ts';
import { usePreviewSize, type Edge } from './usePreviewSize.ts';

const BACKGROUNDS = {
  default: 'bg-background',
  light: 'bg-white',
  dark: 'bg-[#141414]',
  checkered: 'bg-background bg-checkered',
};
type Background = keyof typeof BACKGROUNDS;

const LAYOUTS = {
  centered: 'flex items-center-safe justify-center-safe overflow-auto',
  top: 'overflow-auto',
  full: 'overflow-hidden',
};

const HANDLES: Record<Edge, string> = {
  right: 'inset-y-0 -right-1 w-2 cursor-ew-resize',
  bottom: 'inset-x-0 -bottom-1 h-2 cursor-ns-resize',
  corner: '-right-1 -bottom-1 size-3 cursor-nwse-resize',
};

export function ComponentPreview({
  component: entry,
  props,
  choice,
}: {
  component: ComponentEntry;
  props: PropValues;
  choice: number;
}) {
  const [background, setBackground] = useState<Background>('default');
  const { size, reset, startResize } = usePreviewSize();

  return (
    <main className="flex min-w-0 flex-1 flex-col">
      <div className="shrink-0 border-b px-4 py-3">
        <h2 className="text-base font-semibold">{entry.name}</h2>
        <p className="text-muted-foreground">{entry.description}</p>
        <div className="mt-2 flex flex-wrap items-center gap-1 text-xs">
          <span className="font-mono">
            {Math.round(size.width)} × {Math.round(size.height)}
          </span>
          <Button variant="ghost" className="h-6 px-2 text-xs" onClick={reset}>
            Reset
          </Button>
          <span className="ml-3 text-muted-foreground">Background:</span>
          {Object.keys(BACKGROUNDS).map((name) => (
            <Button
              key={name}
              variant="ghost"
              aria-pressed={name === background}
              onClick={() => setBackground(name as Background)}
              className={cn(
                'h-6 px-2 text-xs capitalize',
                name === background && 'bg-foreground/8 text-foreground',
              )}
            >
              {name}
            </Button>
          ))}
        </div>
      </div>
      <div className="flex min-h-0 flex-1 items-center-safe justify-center-safe overflow-auto bg-foreground/3 p-6">
        <div
          className={cn('relative shrink-0 rounded-lg border', BACKGROUNDS[background])}
          style={{ width: size.width, height: size.height }}
        >
          <div data-preview className={cn('size-full', LAYOUTS[entry.layout ?? 'centered'])}>
            <TooltipProvider>
              <ModalProvider>
                <EscapeInterruptProvider>
                  <ErrorBoundary
                    key={choice}
                    fallback={(error) => (
                      <p role="alert" className="p-4 text-destructive">
                        {String(error)}
                      </p>
                    )}
                  >
                    <Preview entry={entry} values={props} />
                  </ErrorBoundary>
                </EscapeInterruptProvider>
              </ModalProvider>
            </TooltipProvider>
          </div>
          {(Object.keys(HANDLES) as Edge[]).map((edge) => (
            <div
              key={edge}
              data-resize={edge}
              onMouseDown={(event) => startResize(edge, event)}
              className={cn('absolute hover:bg-accent/20 active:bg-accent/40', HANDLES[edge])}
            />
          ))}
        </div>
      </div>
    </main>
  );
}

function Preview({ entry, values }: { entry: ComponentEntry; values: PropValues }) {
  const props = useMemo(() => ({ ...entry.mockData?.(), ...values }), [entry, values]);
  const Shown = entry.component as ComponentType<PropValues>;
  const Wrapper = entry.wrapper ?? Fragment;
  return (
    <PlatformProvider actions={mockPlatformActions}>
      <Wrapper>
        <Shown {...props} />
      </Wrapper>
    </PlatformProvider>
  );
}
