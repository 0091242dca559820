import { reasonOf } from '@zentrove/core/text/reason-of';
import type { PendingPrompt } from '@zentrove/shared/automations/prompt-handler';
import { recordAutomationRun } from '@zentrove/shared/automations/run-history';
import type { Workspace } from '#contract';
import { sessionLog } from '../logger.ts';
import { getAutomationKey, isAutomationAllowed } from '../sessions/own-automations.ts';
import type { SessionManager } from '../sessions/session-manager.ts';
import { Places } from './places.ts';
import { executePromptHook, type PromptSession, shorten } from './prompt-sessions.ts';

/** How many agents work at the same time for automations, and how many chats wait at most for the user to allow theirs. */
const MOST_AT_ONCE = 8;

/** The chats that automations start, in all workspaces. */
export class PromptRuns {
  readonly #manager: SessionManager;
  readonly #places = new Places(MOST_AT_ONCE);
  /** What has not begun yet, each with the key of its automation. */
  readonly #waiting = new Map<PendingPrompt, string>();
  /** Automations that the user has not allowed. They ask again after a restart. */
  readonly #refused = new Set<string>();
  readonly #runs = new Set<Promise<void>>();
  #isClosing = false;

  constructor(manager: SessionManager) {
    this.#manager = manager;
  }

  /**
   * Starts a chat for each prompt of an event, and remembers how each has gone. While a chat waits, its schedule starts no second
   * one, and neither does anything else that the user has not allowed.
   * @param onChange called when a run begins, when it is over, and when the workspace remembers it
   */
  start(workspace: Workspace, prompts: readonly PendingPrompt[], onChange: () => void): void {
    const waitingBefore = new Set(this.#waiting.values());
    for (const [index, pending] of prompts.entries()) {
      const key = getAutomationKey(workspace.rootPath, pending);
      const isOwn = isAutomationAllowed(workspace.rootPath, pending);
      const isWaiting = waitingBefore.has(key);
      if (isOwn ? isWaiting && pending.event === 'SchedulerTick' : isWaiting || !this.#mayAsk(key)) {
        sessionLog.info(`[Automations] Left out prompt hook ${index + 1} of ${pending.event}`);
        continue;
      }
      this.#waiting.set(pending, key);
      const run = this.#run(workspace, pending, isOwn, onChange)
        .catch((error: unknown) =>
          sessionLog.error(`[Automations] Failed to execute prompt hook ${index + 1}:`, error),
        )
        .finally(() => {
          this.#waiting.delete(pending);
          this.#runs.delete(run);
        });
      this.#runs.add(run);
    }
  }

  /** What waits in line does not begin any more. */
  stop(): void {
    this.#isClosing = true;
  }

  /** Settles when the workspaces remember how all runs have ended. */
  async waitForAll(): Promise<void> {
    await Promise.all(this.#runs);
  }

  #mayAsk(automationKey: string): boolean {
    return !this.#refused.has(automationKey) && this.#waiting.size < MOST_AT_ONCE;
  }

  async #run(
    workspace: Workspace,
    pending: PendingPrompt,
    isOwn: boolean,
    onChange: () => void,
  ): Promise<void> {
    let leave: (() => void) | undefined;
    const takePlace = async () => {
      leave = await this.#places.take();
      this.#waiting.delete(pending);
    };
    try {
      // A stranger's takes one when the user has allowed it, or it would keep others from their work until then.
      if (isOwn) await takePlace();
      if (this.#isClosing) return;
      const session = executePromptHook(
        this.#manager,
        workspace,
        pending,
        async (isAllowed) => {
          if (isAllowed) await takePlace();
          else this.#refused.add(getAutomationKey(workspace.rootPath, pending));
        },
        onChange,
      );
      const { sessionId } = await record(workspace, pending, session, onChange);
      sessionLog.info(`[Automations] Created session ${sessionId} from prompt hook`);
    } finally {
      leave?.();
    }
  }
}

async function record(
  { rootPath }: Workspace,
  { matcherId, prompt }: PendingPrompt,
  run: Promise<PromptSession>,
  onChange: () => void,
): Promise<PromptSession> {
  const ts = Date.now();
  const { sessionId, error } = await run.catch((reason: unknown) => ({
    sessionId: undefined,
    error: reasonOf(reason),
  }));
  // One that has no id yet gets it in a moment, and nobody could ask for its runs.
  if (matcherId) {
    const entry = { id: matcherId, ts, ok: error === undefined, sessionId, prompt: shorten(prompt), error };
    await recordAutomationRun(rootPath, entry).then(onChange, (reason: unknown) =>
      sessionLog.warn('[Automations] Cannot remember a run:', reason),
    );
  }
  return run;
}
