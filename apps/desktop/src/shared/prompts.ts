import type { BasePermissionRequest } from '@zentrove/core/permissions/permission';
import type { CredentialAuthRequest } from '@zentrove/core/requests/auth-request';
import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import type {
  UserInputAnswer,
  UserInputRequest,
  UserInputRequestOption,
  UserInputRequestQuestion,
} from '@zentrove/core/requests/user-input';

// What an agent asks of the user while its turn runs, and what the user answers. The host tells a window that asks for
// its sessions about all open requests again, so a window may hear of one twice and knows it by its `requestId`.

export interface PermissionRequest extends BasePermissionRequest {
  sessionId: string;
}

export type CredentialRequest = CredentialAuthRequest;

/** The fields depend on the mode of the request; a cancelled answer has none of them. */
export interface CredentialResponse {
  type: 'credential';
  value?: string;
  username?: string;
  password?: string;
  /** The value of each header that was asked for. */
  headers?: Record<string, string>;
  /** To whom the user was told that it goes. Nobody else gets it. */
  recipient?: string;
  cancelled: boolean;
}

export type AskUserQuestionOption = UserInputRequestOption;
export type AskUserQuestionQuestion = UserInputRequestQuestion;
export type AskUserQuestionAnswer = UserInputAnswer;

export interface AskUserQuestionRequest extends UserInputRequest {
  sessionId: string;
}

export interface AskUserQuestionResponse {
  type: 'ask_user_question';
  /** By the id of the question. */
  answers: Record<string, AskUserQuestionAnswer>;
}

/** What the user decided about a draft. An approved one may have been changed. */
export type DraftMessageResponse = { type: 'draft_message' } & (
  | { outcome: 'approved'; draft: DraftMessageRequest }
  | { outcome: 'cancelled' }
);

/** A request that holds up the turn until it is answered. Windows show the oldest of each session. */
export type StructuredPromptEnvelope =
  | { type: 'permission'; requestId: string; request: PermissionRequest }
  | { type: 'credential'; requestId: string; request: CredentialRequest }
  | { type: 'ask_user_question'; requestId: string; request: AskUserQuestionRequest };
