/** Writes how long something took: "2.5s", "1m 5s", "2m+". */
export function formatTurnDuration(milliseconds: number): string {
  if (!Number.isFinite(milliseconds) || milliseconds < 0) return '--';
  // Rounded before it is split, or 119.6 seconds would be one minute and 60 seconds.
  const tenths = Math.round(milliseconds / 100);
  if (tenths < 600) return `${(tenths / 10).toFixed(1)}s`;
  const seconds = Math.round(milliseconds / 1000);
  const minutes = Math.floor(seconds / 60);
  return minutes >= 2 ? `${minutes}m+` : `${minutes}m ${seconds % 60}s`;
}

/** Writes a number of tokens: "999", "1.5k", "12k". */
export function formatCompactTokens(count: number): string {
  if (!Number.isFinite(count) || count < 0) return '0';
  const whole = Math.floor(count);
  if (whole < 1000) return String(whole);
  const thousands = whole / 1000;
  return `${thousands < 10 ? thousands.toFixed(1) : Math.round(thousands)}k`;
}
