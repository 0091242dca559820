import { LongText } from '@zentrove/ui';
import { MessageCircleQuestionMark } from 'lucide-react';
import { useId, useState, type FormEvent, type RefObject } from 'react';
import type { AskUserQuestionRequest, AskUserQuestionResponse } from '#contract';
import { Button } from '../kit/buttons/button.tsx';
import { Input } from '../kit/forms/input.tsx';
import { getBegunAnswers, keepBegunAnswers, type BegunAnswer } from './begun-answers.ts';
import { QuestionCard } from './QuestionCard.tsx';
import { useIsSettled } from './useIsSettled.ts';
import { useQuestionFocus } from './useQuestionFocus.ts';

interface AskUserQuestionProps {
  request: AskUserQuestionRequest;
  onResponse: (response: AskUserQuestionResponse) => void;
  /** Where the user writes otherwise. */
  composerRef?: RefObject<HTMLElement | null>;
}

/** Lets the user answer what the agent has to know to go on. An answer may be chosen, in one's own words, or both. */
export function AskUserQuestion({ request, onResponse, composerRef }: AskUserQuestionProps) {
  const titleId = useId();
  const card = useQuestionFocus(composerRef);
  const isSettled = useIsSettled();
  const { questions } = request;
  /** The user may have looked into another chat in the middle of it. */
  const [begun] = useState(() => getBegunAnswers(request));

  const readAnswers = (form: HTMLFormElement): BegunAnswer[] => {
    const fields = new FormData(form);
    return questions.map((_question, index) => {
      const texts = fields.getAll(String(index)).map(String);
      return { chosen: texts.slice(0, -1), ownWords: texts.at(-1) ?? '' };
    });
  };
  const answer = (given: BegunAnswer[] = []) => {
    const answers = questions.map(({ id }, index) => {
      const { chosen = [], ownWords = '' } = given[index] ?? {};
      return [id, { answers: [...chosen, ownWords].map((text) => text.trim()).filter(Boolean) }];
    });
    onResponse({ type: 'ask_user_question', answers: Object.fromEntries(answers) });
  };
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const form = event.currentTarget;
    const given = readAnswers(form);
    // The Enter key in a field means this answer. Whoever leaves one out presses the button.
    const isByKey = document.activeElement instanceof HTMLInputElement;
    const next = given.findIndex(({ chosen, ownWords }) => chosen.length === 0 && !ownWords.trim());
    if (isByKey && next >= 0) form.querySelector<HTMLElement>(`[name="${next}"]`)?.focus();
    else if (isSettled) answer(given);
  };

  return (
    <QuestionCard {...card} aria-labelledby={titleId}>
      <h3 id={titleId} role="alert" className="flex shrink-0 items-center gap-2 font-semibold">
        <MessageCircleQuestionMark aria-hidden className="size-4 shrink-0 text-info" />
        The agent has a question
      </h3>
      <form
        onSubmit={submit}
        onChange={({ currentTarget }) => keepBegunAnswers(request, readAnswers(currentTarget))}
        className="flex min-h-0 flex-col gap-3 pt-2"
      >
        <div className="-mx-1 flex max-h-[50vh] min-h-0 flex-col gap-4 overflow-y-auto px-1 pb-1 wrap-anywhere">
          {questions.map(({ id, question, options, multiSelect }, index) => (
            <fieldset key={id} className="min-w-0">
              <legend className="pb-1.5">
                <LongText>{question}</LongText>
              </legend>
              {options.map(({ label, description }, place) => (
                <label key={place} className="flex gap-2.5 rounded-lg px-2 py-1 hover:bg-foreground/5">
                  <input
                    type={multiSelect ? 'checkbox' : 'radio'}
                    name={String(index)}
                    value={label}
                    defaultChecked={begun[index]?.chosen.includes(label)}
                    className="mt-1 shrink-0 accent-accent"
                  />
                  <span>
                    <LongText>{label}</LongText>{' '}
                    <span className="text-muted-foreground">
                      <LongText>{description}</LongText>
                    </span>
                  </span>
                </label>
              ))}
              <Input
                name={String(index)}
                aria-label={`Custom answer to: ${question}`}
                placeholder="Custom answer"
                defaultValue={begun[index]?.ownWords}
                autoComplete="off"
                className="mt-1.5"
              />
            </fieldset>
          ))}
        </div>
        <div className="flex shrink-0 gap-2">
          <Button type="submit" disabled={!isSettled}>
            Submit
          </Button>
          <Button type="button" variant="outline" disabled={!isSettled} onClick={() => answer()}>
            Skip
          </Button>
        </div>
      </form>
    </QuestionCard>
  );
}
