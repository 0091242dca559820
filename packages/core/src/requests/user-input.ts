export interface UserInputRequestOption {
  label: string;
  description: string;
}

export interface UserInputRequestQuestion {
  id: string;
  header: string;
  question: string;
  options: UserInputRequestOption[];
  multiSelect?: boolean;
}

/** Questions of an agent, before they are tied to a session. Its turn waits for the answers. */
export interface UserInputRequest {
  requestId: string;
  threadId: string;
  turnId: string;
  itemId: string;
  questions: UserInputRequestQuestion[];
  /** For a window that comes later. */
  begun?: BegunAnswers;
}

export type QuestionAnswer =
  /** They count from 0, in the order of the options. */
  | { kind: 'options'; optionIndices: readonly number[] }
  | { kind: 'custom'; text: string }
  | { kind: 'skipped' };

/** What the user has answered until now and not sent, and where he is. */
export interface BegunAnswers {
  currentIndex: number;
  answers: [questionId: string, answer: QuestionAnswer][];
  /** His own words, which stay when he chooses an option all the same. */
  customDrafts: [questionId: string, text: string][];
  /** Rows count from 1. After the options comes one for the user's own words. */
  focusedRowNumber: number;
  isCustomInputActive: boolean;
}

export interface UserInputAnswer {
  /** The labels of the chosen options, then the user's own words. Empty when the question was skipped. */
  answers: string[];
}
