const SENSITIVE_KEY = /token|key|secret|password|credential|auth/i;

export const REDACTED = '[REDACTED]';

/** Takes out of a record, which leaves the computer with a crash report, what lies under the name of a secret. */
export function redact(data: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(data).map(([key, value]) => [key, SENSITIVE_KEY.test(key) ? REDACTED : value]),
  );
}
