import { Fragment, useState } from 'react';
import { cn } from '../lib/utils.ts';
import { chatComponents } from './registry/chat.tsx';
import { inputComponents } from './registry/input.tsx';
import { messagesComponents } from './registry/messages.tsx';
import { sessionListComponents } from './registry/session-list.tsx';

const registry = [...chatComponents, ...messagesComponents, ...inputComponents, ...sessionListComponents];

/** Shows the window's components one at a time, each with sample data in its states. */
export function PlaygroundApp() {
  const [selected, setSelected] = useState(registry[0]?.variants[0]);
  return (
    <div className="flex h-full bg-navigator text-foreground">
      <nav aria-label="Components" className="flex w-60 shrink-0 flex-col gap-px overflow-y-auto p-3">
        {registry.map(({ name, variants }) => (
          <Fragment key={name}>
            <h2 className="mt-4 mb-1 px-2 font-semibold first:mt-0">{name}</h2>
            {variants.map((variant) => (
              <button
                key={variant.name}
                type="button"
                aria-pressed={variant === selected}
                onClick={() => setSelected(variant)}
                className={cn(
                  'rounded-lg px-2 py-1 text-left text-muted-foreground hover:bg-subtle',
                  variant === selected && 'bg-subtle-strong text-foreground',
                )}
              >
                {variant.name}
              </button>
            ))}
          </Fragment>
        ))}
      </nav>
      <main className="m-1.5 ml-0 flex min-w-0 flex-1 flex-col overflow-y-auto rounded-xl bg-background shadow-panel">
        <Fragment key={selected?.name}>{selected?.preview()}</Fragment>
      </main>
    </div>
  );
}
