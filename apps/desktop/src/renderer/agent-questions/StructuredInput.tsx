import { useRef, type ReactNode } from 'react';
import type { AskUserQuestionResponse, CredentialResponse, StructuredPromptEnvelope } from '#contract';
import { AskUserQuestion } from './AskUserQuestion.tsx';
import { CredentialRequest } from './CredentialRequest.tsx';
import { PermissionRequest, type PermissionResponse } from './PermissionRequest.tsx';
import { SETTLING_MS } from './useIsSettled.ts';
import type { ComposerRef } from './useQuestionFocus.ts';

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
  const answered = useRef({ requestId: '', time: 0 });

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
      return <PermissionRequest {...place} request={state.request} onResponse={answer} />;
    case 'credential':
      return <CredentialRequest {...place} request={state.request} onResponse={answer} />;
    case 'ask_user_question':
      return <AskUserQuestion {...place} request={state.request} onResponse={answer} />;
    default:
      return null;
  }
}
