/** The answer of what may fail in ordinary use. The text is written for the user. */
export interface Outcome {
  success: boolean;
  error?: string;
}
