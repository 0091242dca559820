import type { WindowBridgeApi } from '#contract';

/** What the shown components call on the host; each answers at once and does no harm. */
const mockBridge: Pick<WindowBridgeApi, 'cancelProcessing'> = {
  cancelProcessing: async (sessionId) => console.info('[Playground] cancelProcessing called:', sessionId),
};

/** The playground runs without a host, so its components get a bridge of their own. */
export function ensureMockBridge(): void {
  if (!('windowBridge' in window)) Object.defineProperty(window, 'windowBridge', { value: mockBridge });
}
