import { setSessionDraft } from '@zentrove/shared/settings/drafts';
import type { Problems } from '../problems/problems.ts';
import { describeWriteFailure } from '../problems/write-failures.ts';

const PROBLEM_ID = 'unsaved-drafts';
const RETRY_MS = 5000;

interface Draft {
  sessionId: string;
  text: string;
  workspaceId?: string;
}

/** Saves what people type and have not sent. What cannot be saved is told and tried again, for as long as that lasts. */
export class UnsavedDrafts {
  readonly #problems: Problems;
  readonly #unsaved = new Map<string, Draft>();
  #retry?: NodeJS.Timeout;

  constructor(problems: Problems) {
    this.#problems = problems;
  }

  save(sessionId: string, text: string, workspaceId?: string): void {
    this.#unsaved.set(`${workspaceId}/${sessionId}`, { sessionId, text, workspaceId });
    this.saveAll();
  }

  saveAll(): void {
    clearTimeout(this.#retry);
    let failure: unknown;
    for (const [key, { sessionId, text, workspaceId }] of this.#unsaved) {
      try {
        setSessionDraft(sessionId, text, workspaceId);
        this.#unsaved.delete(key);
      } catch (error) {
        failure = error;
      }
    }
    if (this.#unsaved.size > 0) this.#retry = setTimeout(() => this.saveAll(), RETRY_MS).unref();
    // An empty one only stands for a text that was sent.
    if (![...this.#unsaved.values()].some(({ text }) => text)) return this.#problems.resolve(PROBLEM_ID);
    this.#problems.report({
      id: PROBLEM_ID,
      title: 'Not saved: what you have typed and not sent.',
      text: `${describeWriteFailure(failure)} You can go on: Zentrove keeps trying, but what is not saved is lost when it ends.`,
      losesWork: true,
    });
  }
}
