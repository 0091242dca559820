/** One run of an automation, as its workspace remembers it. */
export interface AutomationHistoryEntry {
  /** That of the automation. */
  id: string;
  ts: number;
  ok: boolean;
  sessionId?: string;
  /** What the run was about, in short. */
  prompt?: string;
  error?: string;
}
