import { parseDraftTransportEnvelope } from '@zentrove/core/requests/draft-envelope';
import type { DraftMessageState } from '@zentrove/core/requests/draft-message';
import type { Turn } from '@zentrove/ui';
import { getRecipientsDisplayValue, getSentDraftTitle, toReadableDraft } from '../drafts/draft-titles.ts';
import { countOccurrences, createSourcePattern, dropAddresses } from './search-pattern.ts';

/** One place in which the query stands: the turn, and which of the places in there. Both count from 0. */
export interface Match {
  turn: number;
  number: number;
}

/** How many places a turn has, by the index of the turn. Turns without any are left out, and the oldest comes first. */
export type MatchCounts = ReadonlyMap<number, number>;

/** Looks through the text of all turns, drawn or not. Each turn remembers its number while the query stays. */
export function countInTexts(turns: readonly Turn[], query: string): MatchCounts {
  const pattern = createSourcePattern(query);
  const counts = new Map<number, number>();
  for (const [index, turn] of turns.entries()) {
    const known = remembered.get(turn);
    const count =
      known?.query === query ? known.count : countOccurrences(dropAddresses(getSearchedText(turn)), pattern);
    if (known?.query !== query) remembered.set(turn, { query, count });
    if (count > 0) counts.set(index, count);
  }
  return counts;
}

const remembered = new WeakMap<Turn, { query: string; count: number }>();

/** The steps of the agent and its sign-ins are passed over. */
function getSearchedText(turn: Turn): string {
  if (turn.type === 'assistant') {
    const answer = turn.response?.text ?? '';
    const plans = turn.activities.filter(({ type }) => type === 'plan');
    return plans.length === 0 ? answer : [...plans.map(({ content }) => content), answer].join('\n\n');
  }
  if (turn.type === 'auth-request') return '';
  const { content } = turn.message;
  const draft = findSentDraft(turn);
  if (!draft) return content;
  // Without a subject, the title is the beginning of the text.
  const heading = draft.subject ? getSentDraftTitle(draft) : getRecipientsDisplayValue(draft);
  return `${heading}\n\n${draft.message}`;
}

/** Tells whether only a part of a turn's text may be drawn: the beginning of a long one, or the title of a sent draft. */
export function isCut(turn: Turn): boolean {
  return findSentDraft(turn) !== undefined || getSearchedText(turn).length > LONG_TEXT;
}

function findSentDraft(turn: Turn): DraftMessageState | undefined {
  if (turn.type !== 'user') return undefined;
  const draft = parseDraftTransportEnvelope(turn.message.content)?.draft;
  return draft && toReadableDraft(draft);
}

const LONG_TEXT = 20_000;

/** What is drawn counts as it is seen: marks and the addresses of links are not there. */
export function correctCounts(
  inTexts: MatchCounts,
  inView: MatchCounts,
  turns: readonly Turn[],
): MatchCounts {
  if (inView.size === 0) return inTexts;
  const counts = new Map(inTexts);
  for (const [index, seen] of inView) {
    const turn = turns[index];
    counts.set(index, turn && isCut(turn) ? Math.max(seen, inTexts.get(index) ?? 0) : seen);
  }
  return new Map([...counts].filter(([, count]) => count > 0).sort(([one], [other]) => one - other));
}

export function countAll(counts: MatchCounts): number {
  return [...counts.values()].reduce((sum, count) => sum + count, 0);
}

/** Gives how many matches stand before one. */
export function getPosition(counts: MatchCounts, { turn, number }: Match): number {
  let position = 0;
  for (const [index, count] of counts) {
    if (index < turn) position += count;
    if (index === turn) position += Math.min(number, count - 1);
  }
  return position;
}

/** Gives the match after another one or before it, if there is one. Without another one, the first of all. */
export function findNextMatch(counts: MatchCounts, from: Match | undefined, step: 1 | -1): Match | undefined {
  const turns = [...counts.keys()];
  if (!from) return turns[0] === undefined ? undefined : { turn: turns[0], number: 0 };
  const number = from.number + step;
  if (number >= 0 && number < (counts.get(from.turn) ?? 0)) return { turn: from.turn, number };
  const turn =
    step > 0 ? turns.find((index) => index > from.turn) : turns.findLast((index) => index < from.turn);
  return turn === undefined ? undefined : { turn, number: step > 0 ? 0 : counts.get(turn)! - 1 };
}
