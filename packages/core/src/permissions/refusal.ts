/** What the agent hears of a call that the user has refused. Transcripts know such a call by it. */
export const REFUSED_BY_USER = 'User denied permission';
