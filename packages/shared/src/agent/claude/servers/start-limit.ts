/** The variable that says how many milliseconds a local server may take to start. Without it, there is no limit. */
export const START_LIMIT = 'VORLA_SERVER_START_LIMIT';
/** What the SDK is told about a server that takes longer. */
export const STILL_STARTING = 'The server is still starting';
