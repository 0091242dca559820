/**
 * Where a fault goes that must not stop the host: a listener that throws, a command that the browser refuses.
 * The app hears of it through `process.on('warning')`.
 */
export function reportFault(fault: unknown): void {
  const error = fault instanceof Error ? fault : new Error(String(fault));
  process.emitWarning(error.message, { type: 'DesktopShellFault', detail: error.stack });
}
