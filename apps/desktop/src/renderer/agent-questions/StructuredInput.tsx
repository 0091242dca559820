import { useRef, type ReactNode } from 'react';
import type { AskUserQuestionResponse, CredentialResponse, StructuredPromptEnvelope } from '#contract';
import { createLateModule } from '../kit/display/late-module.ts';
import type { PermissionResponse } from './PermissionRequest.tsx';
import { SETTLING_MS } from './useIsSettled.ts';
import type { ComposerRef } from './useQuestionFocus.ts';

const useQuestionCards = createLateModule(() => import('./question-cards.ts'));

/** Called once the window stands: an agent may ask at any moment. */
export const preloadQuestionCards = useQuestionCards.preload;

/** Of the same type as the question. */
export type StructuredResponse = PermissionResponse | CredentialResponse | AskUserQuestionResponse;

interface StructuredInputProps {
  state: StructuredPromptEnvelope;
  onResponse: (response: StructuredResponse) => void;
  composerRef: ComposerRef;
  /** What stops the agent instead, while the composer that has it otherwise is out of sight. */
  stopControl?: ReactNode;
}

/** What a tool call waits for, with the card that fits it. */
export function StructuredInput({ state, onResponse, ...place }: StructuredInputProps) {
  const cards = useQuestionCards();
  const answered = useRef({ requestId: '', time: 0 });
  if (!cards) return null;

  const answer = (response: StructuredResponse) => {
    const { requestId } = state;
    const time = performance.now();
    const { current: last } = answered;
    // The card stands there until the host has heard the answer, and people press twice.
    if (last.requestId === requestId && time - last.time < SETTLING_MS) return;
    answered.current = { requestId, time };
    onResponse(response);
  };
  switch (state.type) {
    case 'permission':
      return <cards.PermissionRequest {...place} request={state.request} onResponse={answer} />;
    case 'credential':
      return <cards.CredentialRequest {...place} request={state.request} onResponse={answer} />;
    case 'ask_user_question':
      return <cards.AskUserQuestion {...place} request={state.request} onResponse={answer} />;
    default:
      return null;
  }
}
