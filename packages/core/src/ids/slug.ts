/**
 * How the folder of an app or a skill may be called. Wider than what `slugFromName` makes: people have folders such as "notes-", and
 * what lies there works.
 */
export const SLUG_REGEX = /^[a-z0-9-]+$/;
