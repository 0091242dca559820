import { getAllSessionDrafts, setSessionDraft } from '@zentrove/shared/settings/drafts';
import type { Problems } from '../problems/problems.ts';
import { describeWriteFailure } from '../problems/write-failures.ts';

const UNSAVED = 'unsaved-drafts';
const UNREADABLE = 'unreadable-drafts';
const RETRY_MS = 5000;

interface Draft {
  sessionId: string;
  workspaceId?: string;
  /** What stands in the composer. Absent until a window has told. */
  text?: string;
  /** Messages that are not stored yet. Their text stays in the file of drafts for as long. */
  sent: string[];
  /** Messages that nobody has taken, until a window has their text back. */
  returned: string[];
  isUnsaved: boolean;
}

/** Keeps what people type and have not sent. What cannot be saved is told and tried again, for as long as that lasts. */
export class UnsavedDrafts {
  readonly #problems: Problems;
  /** Those of which the file does not tell the whole truth. */
  readonly #drafts = new Map<string, Draft>();
  #retry?: NodeJS.Timeout;

  constructor(problems: Problems) {
    this.#problems = problems;
  }

  /** Tells whether something may have been typed in a session and not sent. */
  has(sessionId: string, workspaceId?: string): boolean {
    try {
      return Boolean(this.list(workspaceId)[sessionId]);
    } catch {
      return true;
    }
  }

  /** Gives the drafts of a workspace by session id. Throws, and tells the user, while they cannot be read. */
  list(workspaceId?: string): Record<string, string> {
    try {
      const drafts = getAllSessionDrafts(workspaceId);
      this.#problems.resolve(UNREADABLE);
      for (const draft of this.#drafts.values()) {
        if (draft.workspaceId === workspaceId && draft.text !== undefined)
          drafts[draft.sessionId] = draft.text;
      }
      return drafts;
    } catch (error) {
      this.#problems.report({
        id: UNREADABLE,
        title: 'Not readable just now: what you had typed and not sent.',
        text: `${describeWriteFailure(error)} You can go on: Zentrove keeps trying, but what you type and do not send until then is lost when it ends.`,
        losesWork: true,
      });
      throw error;
    }
  }

  save(sessionId: string, text: string, workspaceId?: string): void {
    const draft = this.#open(sessionId, workspaceId);
    draft.text = text;
    draft.returned = draft.returned.filter((message) => !text.includes(message));
    draft.isUnsaved = true;
    this.saveAll();
  }

  /** Keeps the text of a message until that is stored, and longer when nobody takes it. Windows empty their composer at once. */
  async keepUntil(
    isStored: Promise<unknown>,
    sessionId: string,
    message: string,
    workspaceId?: string,
  ): Promise<void> {
    const draft = this.#open(sessionId, workspaceId);
    draft.sent.push(message);
    try {
      await isStored;
    } catch {
      draft.returned.push(message);
    }
    draft.sent.splice(draft.sent.indexOf(message), 1);
    draft.isUnsaved = true;
    this.saveAll();
  }

  saveAll(): void {
    clearTimeout(this.#retry);
    let failure: unknown;
    for (const [key, draft] of this.#drafts) {
      try {
        if (draft.isUnsaved) saveDraft(draft);
        if (draft.sent.length + draft.returned.length === 0) this.#drafts.delete(key);
      } catch (error) {
        failure = error;
      }
    }
    const unsaved = [...this.#drafts.values()].filter(({ isUnsaved }) => isUnsaved);
    if (unsaved.length > 0) this.#retry = setTimeout(() => this.saveAll(), RETRY_MS).unref();
    // An empty one only stands for a text that was sent.
    if (!unsaved.some(getWholeText)) return this.#problems.resolve(UNSAVED);
    this.#problems.report({
      id: UNSAVED,
      title: 'Not saved: what you have typed and not sent.',
      text: `${describeWriteFailure(failure)} You can go on: Zentrove keeps trying, but what is not saved is lost when it ends.`,
      losesWork: true,
    });
  }

  #open(sessionId: string, workspaceId: string | undefined): Draft {
    const key = `${workspaceId}/${sessionId}`;
    const draft = this.#drafts.get(key) ?? {
      sessionId,
      workspaceId,
      sent: [],
      returned: [],
      isUnsaved: false,
    };
    this.#drafts.set(key, draft);
    return draft;
  }
}

function saveDraft(draft: Draft): void {
  // A message that did not come from the composer leaves alone what stands there.
  if (draft.text !== undefined) setSessionDraft(draft.sessionId, getWholeText(draft), draft.workspaceId);
  draft.isUnsaved = false;
}

function getWholeText({ returned, sent, text = '' }: Draft): string {
  return [...returned, ...sent, text].filter(Boolean).join('\n\n');
}
