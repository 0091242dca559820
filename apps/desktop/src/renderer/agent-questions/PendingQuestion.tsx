import type { RefObject } from 'react';
import type { AskUserQuestionResponse, StructuredPromptEnvelope } from '#contract';
import { createLateModule } from '../kit/display/late-module.ts';

const useQuestionCards = createLateModule(() => import('./question-cards.ts'));

/** Called once the window stands: an agent may ask at any moment. */
export const preloadQuestionCards = useQuestionCards.preload;

interface PendingQuestionProps {
  prompt: StructuredPromptEnvelope;
  onAllow: (allowed: boolean, alwaysAllow: boolean) => void;
  onAnswer: (response: AskUserQuestionResponse) => void;
  /** Where the user writes otherwise. */
  composerRef: RefObject<HTMLElement | null>;
}

/** What a tool call waits for, with the card that fits it. */
export function PendingQuestion({ prompt, onAllow, onAnswer, composerRef }: PendingQuestionProps) {
  const cards = useQuestionCards();
  if (!cards) return null;
  if (prompt.type === 'permission') {
    return (
      <cards.PermissionRequest composerRef={composerRef} request={prompt.request} onResponse={onAllow} />
    );
  }
  if (prompt.type === 'ask_user_question') {
    return (
      <cards.AskUserQuestion
        key={prompt.requestId}
        composerRef={composerRef}
        request={prompt.request}
        onResponse={onAnswer}
      />
    );
  }
  return null;
}
