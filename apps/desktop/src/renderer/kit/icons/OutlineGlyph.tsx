import type { ComponentProps } from 'react';

/** Draws outlines as the icon set does. What the caller gives replaces what stands here. */
export function OutlineGlyph(props: ComponentProps<'svg'>) {
  return (
    <svg
      aria-hidden
      width="24"
      height="24"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
      {...props}
    />
  );
}
