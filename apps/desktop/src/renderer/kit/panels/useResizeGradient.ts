import { getGlowStyle, usePointerGlow } from './usePointerGlow.ts';

/** The glow of a handle between panels that stand side by side, at a height in pixels. */
export const getResizeGradientStyle = (mouseY: number | null) => getGlowStyle('y', mouseY);

/** `handlers` belong to the handle's hit area, `gradientStyle` to the line within it that lights up. */
export function useResizeGradient() {
  const { position: mouseY, ...glow } = usePointerGlow('y');
  return { mouseY, ...glow };
}
