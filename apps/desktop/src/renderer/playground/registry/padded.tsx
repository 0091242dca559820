import type { ReactNode } from 'react';

/** As wide as a card is in a chat, with room on every side. */
export function Padded({ children }: { children: ReactNode }) {
  return <div className="mx-auto w-full max-w-[840px] p-8">{children}</div>;
}
