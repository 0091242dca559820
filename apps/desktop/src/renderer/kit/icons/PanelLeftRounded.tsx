import type { ComponentProps } from 'react';
import { PanelRightRounded } from './PanelRightRounded.tsx';

/** Moves the panel on the right out of the way. */
export function PanelLeftRounded(props: ComponentProps<'svg'>) {
  return (
    <PanelRightRounded {...props}>
      <path d="m8 9.5 2.5 2.5L8 14.5" />
    </PanelRightRounded>
  );
}
