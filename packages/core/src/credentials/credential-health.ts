export type CredentialHealthIssueType = 'decryption_failed' | 'file_corrupted' | 'no_default_credentials';

export interface CredentialHealthIssue {
  type: CredentialHealthIssueType;
  message: string;
  /** What the failure behind it says. */
  error?: string;
}

export interface CredentialHealthStatus {
  healthy: boolean;
  issues: CredentialHealthIssue[];
}
