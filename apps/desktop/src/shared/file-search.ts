/** The host's search for files ends when it has found so many. */
export const MOST_FOUND_FILES = 50;
