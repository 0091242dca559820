import { useState } from 'react';
import type { AskUserQuestionResponse, CredentialResponse, DraftMessageResponse } from '#contract';
import type { PromptQueueActions } from './usePromptQueues.ts';

const loadCalls = () => import('./answer-calls.ts');

export type PromptResponders = ReturnType<typeof createResponders>;

interface Messages {
  /** Has the window stay in its workspace until this is done. */
  holdWindow: (work: Promise<void>) => Promise<void>;
}

/**
 * Hands the user's answers to agents. A prompt that was answered leaves its queue; one whose answer has not arrived stays, to
 * be answered again.
 */
export function usePromptResponders(
  queues: Pick<PromptQueueActions, 'dequeuePrompt'>,
  messages: Messages,
): PromptResponders {
  return useState(() => createResponders(queues, messages))[0];
}

function createResponders(
  { dequeuePrompt }: Pick<PromptQueueActions, 'dequeuePrompt'>,
  { holdWindow }: Messages,
) {
  async function answerDraft(
    sessionId: string,
    requestId: string,
    response: DraftMessageResponse,
  ): Promise<void> {
    const { closeDraftMessage, sendDraftMessage } = await loadCalls();
    const hasArrived =
      response.outcome === 'approved'
        ? await sendDraftMessage(sessionId, { ...response.draft, requestId, sessionId })
        : await closeDraftMessage(sessionId, requestId);
    if (hasArrived) dequeuePrompt(sessionId, requestId);
  }

  return {
    async handleRespondToPermission(
      sessionId: string,
      requestId: string,
      allowed: boolean,
      alwaysAllow: boolean,
    ): Promise<void> {
      const { answerPermissionRequest } = await loadCalls();
      const hasArrived = await answerPermissionRequest(sessionId, requestId, allowed, alwaysAllow);
      if (hasArrived) dequeuePrompt(sessionId, requestId);
    },
    async handleRespondToUserInput(
      sessionId: string,
      requestId: string,
      response: AskUserQuestionResponse,
    ): Promise<void> {
      const { answerUserInput } = await loadCalls();
      const hasArrived = await answerUserInput(sessionId, requestId, response);
      if (hasArrived) dequeuePrompt(sessionId, requestId);
    },
    async handleRespondToCredential(
      sessionId: string,
      requestId: string,
      response: CredentialResponse,
    ): Promise<void> {
      const { answerCredentialRequest } = await loadCalls();
      const hasArrived = await answerCredentialRequest(sessionId, requestId, response);
      if (hasArrived) dequeuePrompt(sessionId, requestId);
    },
    /** In another workspace the host would not find the session. */
    handleRespondToDraftMessage: (...answer: Parameters<typeof answerDraft>) =>
      holdWindow(answerDraft(...answer)),
  };
}
