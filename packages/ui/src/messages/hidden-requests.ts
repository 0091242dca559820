import type { ContentBadge } from '@zentrove/core/messages/content-badge';

export interface ShownMessage {
  /** Stand for what the app has put before the user's own words, and are shown apart from them. */
  requestBadges: ContentBadge[];
  text: string;
  /** With their places in the shown text. */
  badges: ContentBadge[];
}

/** Takes the requests out of a message that the app has written into it. */
export function hideRequests(content: string, badges: readonly ContentBadge[]): ShownMessage {
  const requestBadges = badges.filter(isStandaloneContextBadge);
  const inlineBadges = badges.filter((badge) => !isStandaloneContextBadge(badge));
  if (requestBadges.length === 0) return { requestBadges, text: content, badges: inlineBadges };

  let shown = { text: content, badges: inlineBadges };
  // From the last to the first, so that the places of the others hold.
  for (const { start, end } of requestBadges.toSorted((a, b) => b.start - a.start))
    shown = cut(shown, start, end);
  shown = cut(shown, 0, shown.text.length - shown.text.trimStart().length);
  return { requestBadges, text: shown.text.trimEnd(), badges: shown.badges };
}

export function isStandaloneContextBadge({ type, rawText }: ContentBadge): boolean {
  return type === 'context' && /<(?:edit|add_connected_app)_request>/.test(rawText);
}

function cut({ text, badges }: Pick<ShownMessage, 'text' | 'badges'>, from: number, to: number) {
  const move = (place: number) => (place <= from ? place : Math.max(from, place - (to - from)));
  return {
    text: text.slice(0, from) + text.slice(to),
    badges: badges
      .map((badge) => ({ ...badge, start: move(badge.start), end: move(badge.end) }))
      .filter(({ start, end }) => start < end),
  };
}
