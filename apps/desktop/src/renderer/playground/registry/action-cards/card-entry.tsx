import type { ReactNode } from 'react';
import type { TypedEntry } from '../entries.ts';
import { flag } from '../props.ts';
import type { ComponentEntry } from '../types.ts';

/** Shows a card as wide as it mostly is in a chat. */
export function cardEntry<Props>(
  entry: Omit<TypedEntry<Props>, 'category' | 'wrapper' | 'layout'>,
): ComponentEntry {
  return { ...entry, category: 'Action Cards', wrapper: PaddedWrapper, layout: 'top' } as never;
}

function PaddedWrapper({ children }: { children: ReactNode }) {
  return <div className="mx-auto max-w-[560px] p-8">{children}</div>;
}

/** Without its service, a card cannot do what it is for. */
export function connection(description: string) {
  return { ...flag('sourceConnected', true), description };
}
