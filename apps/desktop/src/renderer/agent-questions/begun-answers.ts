import type { AskUserQuestionRequest } from '#contract';

/** What stands in the fields of one question: the labels that are chosen, and the user's own words. */
export interface BegunAnswer {
  chosen: string[];
  ownWords: string;
}

/** The answers that users have begun and not sent. Each is kept for as long as its request waits. */
const begunAnswers = new WeakMap<AskUserQuestionRequest, BegunAnswer[]>();

/** Gives an answer for each question of a request, in their order. */
export function getBegunAnswers(request: AskUserQuestionRequest): BegunAnswer[] {
  return begunAnswers.get(request) ?? request.questions.map(() => ({ chosen: [], ownWords: '' }));
}

export function keepBegunAnswers(request: AskUserQuestionRequest, answers: BegunAnswer[]): void {
  begunAnswers.set(request, answers);
}
