/** Below this path of the page's origin, its scripts fetch what the app's own protocols answer. */
export const PROTOCOL_PATH = '/.shell-protocol/';
