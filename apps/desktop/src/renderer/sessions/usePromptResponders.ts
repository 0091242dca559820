import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import { useState } from 'react';
import type { AskUserQuestionResponse, CredentialResponse, DraftMessageResponse } from '#contract';
import {
  answerCredentialRequest,
  answerPermissionRequest,
  answerUserInput,
  closeDraft,
} from './session-calls.ts';
import type { PromptQueueActions } from './usePromptQueues.ts';

export type PromptResponders = ReturnType<typeof createResponders>;

interface Messages {
  sendMessage: (sessionId: string, text: string) => Promise<boolean>;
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
  { sendMessage, holdWindow }: Messages,
) {
  /** The agent sends an approved draft. Only the first answer counts, in whatever window: no message leaves twice. */
  async function answerDraft(
    sessionId: string,
    requestId: string,
    response: DraftMessageResponse,
  ): Promise<void> {
    // Written before the card goes: from then on the message is all that is left of the draft.
    const text =
      response.outcome === 'approved' ? await writeApproval({ ...response.draft, requestId }) : undefined;
    const isOurs = await closeDraft(sessionId, requestId);
    if (!isOurs) return;
    dequeuePrompt(sessionId, requestId);
    if (text !== undefined) await sendMessage(sessionId, text);
  }

  return {
    async handleRespondToPermission(
      sessionId: string,
      requestId: string,
      allowed: boolean,
      alwaysAllow: boolean,
    ): Promise<void> {
      const hasArrived = await answerPermissionRequest(sessionId, requestId, allowed, alwaysAllow);
      if (hasArrived) dequeuePrompt(sessionId, requestId);
    },
    async handleRespondToUserInput(
      sessionId: string,
      requestId: string,
      response: AskUserQuestionResponse,
    ): Promise<void> {
      const hasArrived = await answerUserInput(sessionId, requestId, response);
      if (hasArrived) dequeuePrompt(sessionId, requestId);
    },
    async handleRespondToCredential(
      sessionId: string,
      requestId: string,
      response: CredentialResponse,
    ): Promise<void> {
      const hasArrived = await answerCredentialRequest(sessionId, requestId, response);
      if (hasArrived) dequeuePrompt(sessionId, requestId);
    },
    /** In another workspace the host would not find the session, and the approved draft would be lost. */
    handleRespondToDraftMessage: (...answer: Parameters<typeof answerDraft>) =>
      holdWindow(answerDraft(...answer)),
  };
}

async function writeApproval(draft: DraftMessageRequest): Promise<string> {
  const { createDraftApprovalMessage } = await import('#contract/draft-approval');
  return createDraftApprovalMessage(draft);
}
