export type DraftMessageMedium = 'email' | 'slack' | 'imessage' | 'whatsapp' | 'message';

export interface DraftRecipient {
  /** The address, handle, number or user id to which the message goes. */
  id: string;
  displayName?: string;
  /** The recipient as the agent has written it. */
  raw?: string;
}

/** A message that the agent wants to send in the user's name, for the user to change and approve. */
export interface DraftMessageRequest {
  requestId: string;
  sessionId: string;
  medium: DraftMessageMedium;
  appName: string;
  appLogo?: string;
  sender?: string;
  /** The recipients as one line. */
  to: string;
  /** Their ids. */
  recipients: string[];
  recipientDetails: DraftRecipient[];
  subject?: string;
  message: string;
}
