import { isMotionReduced } from '@zentrove/ui';
import { useLayoutEffect, useRef, type RefObject } from 'react';
import { useHeightReport } from './useHeightReport.ts';

const TRANSITION = { duration: 100, easing: 'cubic-bezier(0.4, 0, 0.2, 1)' };

/**
 * Gives the reference for an element that grows and shrinks softly when its content is another one, and at once whenever the
 * same content does. The layout says how high it is, so the reported differences add up exactly.
 */
export function useAnimatedHeight(
  content: string,
  onChange: ((difference: number) => void) | undefined,
): RefObject<HTMLDivElement | null> {
  const ref = useRef<HTMLDivElement>(null);
  const shown = useRef<{ content: string; height: number }>(undefined);

  useLayoutEffect(() => {
    const element = ref.current;
    const last = shown.current;
    if (!element || !last || last.content === content) return;
    last.content = content;
    if (isMotionReduced()) return;
    for (const animation of element.getAnimations()) animation.cancel();
    const next = element.getBoundingClientRect().height;
    // What does not fit is hidden above, and nowhere else: shadows lie outside.
    const frame = (height: number) => ({ height: `${height}px`, clipPath: 'inset(0 -2rem -2rem)' });
    element.animate([frame(last.height), frame(next)], TRANSITION);
  }, [content]);

  useHeightReport(ref, (height) => {
    const difference = height - (shown.current?.height ?? height);
    shown.current = { content, height };
    if (difference !== 0) onChange?.(difference);
  });
  return ref;
}
