/** The web service that shows shared sessions, without a slash at its end. Empty where none is set. */
export const VIEWER_URL = (process.env.ZENTROVE_VIEWER_URL ?? '').replace(/\/+$/, '');
