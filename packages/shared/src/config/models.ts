/** The model of a session for which nobody has chosen one. */
export const DEFAULT_MODEL = 'claude-opus-4-6';
