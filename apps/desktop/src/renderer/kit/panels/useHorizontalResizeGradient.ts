import { getGlowStyle, usePointerGlow } from './usePointerGlow.ts';

/** The glow of a handle between panels that lie one above the other, at a distance in pixels from its left end. */
export const getHorizontalResizeGradientStyle = (mouseX: number | null) => getGlowStyle('x', mouseX);

/** `handlers` belong to the handle's hit area, `gradientStyle` to the line within it that lights up. */
export function useHorizontalResizeGradient() {
  const { position: mouseX, ...glow } = usePointerGlow('x');
  return { mouseX, ...glow };
}
