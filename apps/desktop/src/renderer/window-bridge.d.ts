import type { WindowBridgeApi } from '#contract';

declare global {
  interface Window {
    /** The only way from the page to the host. It stands before the page's own scripts run. */
    readonly windowBridge: WindowBridgeApi;
  }
}
