import type { ComponentProps } from 'react';
import { OutlineGlyph } from './OutlineGlyph.tsx';

export function PanelRightRounded({ children, ...rest }: ComponentProps<'svg'>) {
  return (
    <OutlineGlyph strokeWidth="1.5" {...rest}>
      <rect x="3" y="3" width="18" height="18" rx="5" />
      <path d="M15 3v18" />
      {children}
    </OutlineGlyph>
  );
}
