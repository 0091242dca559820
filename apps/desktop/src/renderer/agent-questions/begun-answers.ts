import type { AskUserQuestionRequest } from '#contract';
import { startWizard, type Wizard } from './question-wizard.ts';

/** The answers that users have begun and not sent. Each is kept for as long as its request waits. */
const begunAnswers = new WeakMap<AskUserQuestionRequest, Wizard>();

export function getBegunAnswers(request: AskUserQuestionRequest): Wizard {
  return begunAnswers.get(request) ?? startWizard(request.questions);
}

export function keepBegunAnswers(request: AskUserQuestionRequest, wizard: Wizard): void {
  begunAnswers.set(request, wizard);
}
