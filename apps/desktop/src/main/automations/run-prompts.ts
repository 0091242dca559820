import type { PendingPrompt } from '@zentrove/shared/automations/prompt-handler';
import { recordAutomationRun } from '@zentrove/shared/automations/run-history';
import type { Workspace } from '#contract';
import { sessionLog } from '../logger.ts';
import type { SessionManager } from '../sessions/session-manager.ts';
import { executePromptHook, type PromptSession, shorten } from './prompt-sessions.ts';

/**
 * Starts a chat for each prompt of an event, all side by side, and remembers how each has gone. Settles when their first turns are
 * over, and never rejects.
 * @param onRecorded called when the workspace remembers one more run
 */
export async function runPrompts(
  manager: SessionManager,
  workspace: Workspace,
  prompts: readonly PendingPrompt[],
  onRecorded: () => void,
): Promise<void> {
  const runs = await Promise.allSettled(
    prompts.map((pending) => {
      const run = executePromptHook(manager, workspace, pending);
      return record(workspace, pending, run, onRecorded);
    }),
  );
  runs.forEach((run, index) => {
    if (run.status === 'fulfilled') {
      sessionLog.info(`[Automations] Created session ${run.value.sessionId} from prompt hook`);
    } else {
      sessionLog.error(`[Automations] Failed to execute prompt hook ${index + 1}:`, run.reason);
    }
  });
}

async function record(
  { rootPath }: Workspace,
  { matcherId, prompt }: PendingPrompt,
  run: Promise<PromptSession>,
  onRecorded: () => void,
): Promise<PromptSession> {
  const ts = Date.now();
  const { sessionId, error } = await run.catch((reason: unknown) => ({
    sessionId: undefined,
    error: reason instanceof Error ? reason.message : String(reason),
  }));
  // One that has no id yet gets it in a moment, and nobody could ask for its runs.
  if (matcherId) {
    const entry = { id: matcherId, ts, ok: error === undefined, sessionId, prompt: shorten(prompt), error };
    await recordAutomationRun(rootPath, entry).then(onRecorded, (reason: unknown) =>
      sessionLog.warn('[Automations] Cannot remember a run:', reason),
    );
  }
  return run;
}
