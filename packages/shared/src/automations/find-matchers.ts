import type { AutomationEvent, AutomationMatcher } from '@zentrove/core/automations/automations-config';
import { testMatcherAgainst } from '@zentrove/core/automations/event-matching';
import { runWithin } from '../limits/run-within.ts';

const TIME_LIMIT_MS = 200;

/**
 * Gives the matchers that an event is meant for. Anybody may have written them, and all the patterns and schedules of an
 * event share the time limit: one that uses it up costs those after it their turn.
 */
export function findMatchers(
  matchers: AutomationMatcher[],
  event: AutomationEvent,
  matchValue: string,
): AutomationMatcher[] {
  if (matchers.length === 0) return [];
  const found = new Set<AutomationMatcher>();
  let tested = 0;
  const isDone = runWithin(TIME_LIMIT_MS, () => {
    tested = 0;
    for (const matcher of matchers) {
      tested++;
      if (testMatcherAgainst(matcher, event, matchValue)) found.add(matcher);
    }
  });
  if (!isDone) {
    console.warn(
      `[automations] No. ${tested} of ${matchers.length} under "${event}" took too long to test. It and those after it were left out.`,
    );
  }
  return [...found];
}
