const DICTATION_METER_MIN_SPACER_WIDTH_PX = 168;

/** Tells whether the meter fits into the free width, in pixels. One that is not measured yet is no width. */
export function shouldShowDictationMeter(
  width: number,
  minimum = DICTATION_METER_MIN_SPACER_WIDTH_PX,
): boolean {
  return Number.isFinite(width) && width >= minimum;
}

/** Gives the height of a bar in pixels, and how much of it can be seen. */
export function getBarLook(level: number): { height: number; opacity: number } {
  return {
    height: Math.max(2, Math.round(2 + 16 * level)),
    opacity: level === 0 ? 0 : Math.min(1, 0.35 + 0.65 * level),
  };
}

export function formatDictationElapsed(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
