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
}

export interface UserInputAnswer {
  /** The labels of the chosen options, then the user's own words. Empty when the question was skipped. */
  answers: string[];
}
