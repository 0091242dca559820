import { basename } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { debug } from '@zentrove/core/logging/debug';
import { serializeForAWhile, writeSessionFile, type SessionRecord } from './session-file-writer.ts';
import { getSessionPath } from './session-folders.ts';

/** Status and label edits change thousands of sessions at once, and each write keeps files open. */
const MAX_WRITES_AT_ONCE = 16;

/**
 * The one writer of session files. It keeps the latest record of each session and writes it when the session has been
 * quiet for a while, or at once when somebody asks. No member throws: a record that could not be written waits for
 * the next flush, unless a newer one takes its place.
 *
 * A session is known by its folder, since people copy workspaces with all their sessions. Whoever names it by its id
 * alone means those of that id in every workspace.
 */
export class SessionPersistenceQueue {
  readonly #pending = new Map<string, { record: SessionRecord; timer?: NodeJS.Timeout }>();
  readonly #writeInProgress = new Map<string, Promise<void>>();
  /** What the writes in progress have taken out of `#pending`. */
  readonly #taken = new Map<string, SessionRecord>();
  readonly #whenFree = limitTasks(MAX_WRITES_AT_ONCE);
  readonly #debounceMs: number;

  constructor(debounceMs = 500) {
    this.#debounceMs = debounceMs;
  }

  /**
   * Takes a session over, in place of a record that waits. Neither it nor its messages may change afterwards. A header
   * alone stands for messages that are in the file; `modifySession` sees to that.
   */
  enqueue(record: SessionRecord): void {
    const folder = getSessionPath(record.workspaceRootPath, record.id);
    clearTimeout(this.#pending.get(folder)?.timer);
    const timer = setTimeout(() => void this.#write(folder), this.#debounceMs);
    this.#pending.set(folder, { record, timer });
  }

  /** Writes what waits of a session, after a write of it that is running. */
  async write(sessionId: string, workspaceRoot?: string): Promise<void> {
    await Promise.all(this.#foldersOf(sessionId, workspaceRoot).map((folder) => this.#write(folder)));
  }

  /** Writes a session now. Settles when that has ended, well or not. */
  async flush(sessionId: string, workspaceRoot?: string): Promise<void> {
    await Promise.all(this.#foldersOf(sessionId, workspaceRoot).map((folder) => this.#flush(folder)));
  }

  async flushAll(): Promise<void> {
    await Promise.all(this.#knownFolders().map((folder) => this.#flush(folder)));
  }

  /** Forgets what waits of a session. A write that is running ends, but is not tried again. */
  cancel(sessionId: string, workspaceRoot?: string): void {
    for (const folder of this.#foldersOf(sessionId, workspaceRoot)) {
      this.#taken.delete(folder);
      if (!this.#takePending(folder)) continue;
      debug(`[PersistenceQueue] Cancelled pending write for session ${sessionId}`);
    }
  }

  hasPending(sessionId: string, workspaceRoot?: string): boolean {
    return this.#foldersOf(sessionId, workspaceRoot).some((folder) => this.#pending.has(folder));
  }

  get pendingCount(): number {
    return this.#pending.size;
  }

  /** Tells whether a write of the session is pending or running, so that its file is about to change. */
  isWriting(sessionId: string, workspaceRoot?: string): boolean {
    return this.#foldersOf(sessionId, workspaceRoot).some(
      (folder) => this.#pending.has(folder) || this.#writeInProgress.has(folder),
    );
  }

  /** Gives the latest record of a session as long as it may not be in the file. */
  getUnsaved(sessionId: string, workspaceRoot: string): SessionRecord | undefined {
    const folder = getSessionPath(workspaceRoot, sessionId);
    return this.#pending.get(folder)?.record ?? this.#taken.get(folder);
  }

  #foldersOf(sessionId: string, workspaceRoot: string | undefined): string[] {
    if (workspaceRoot !== undefined) return [getSessionPath(workspaceRoot, sessionId)];
    return this.#knownFolders().filter((folder) => basename(folder) === sessionId);
  }

  #knownFolders(): string[] {
    return [...new Set([...this.#pending.keys(), ...this.#writeInProgress.keys()])];
  }

  async #flush(folder: string): Promise<void> {
    clearTimeout(this.#pending.get(folder)?.timer);
    await this.#write(folder);
  }

  async #write(folder: string): Promise<void> {
    while (this.#writeInProgress.has(folder)) await this.#writeInProgress.get(folder);
    if (!this.#pending.has(folder)) return;
    const write = this.#whenFree(() => this.#writePending(folder));
    this.#writeInProgress.set(folder, write);
    await write;
    this.#writeInProgress.delete(folder);
  }

  async #writePending(folder: string): Promise<void> {
    const sessionId = basename(folder);
    try {
      // The record still waits while its transcript is serialised: a newer one replaces it, and `cancel` drops it.
      while (!this.#isSerialized(folder)) await nextTurn();
      const record = this.#takePending(folder);
      if (!record) return;
      this.#taken.set(folder, record);
      await writeSessionFile(record);
      debug(`[PersistenceQueue] Wrote session ${sessionId}`);
    } catch (error) {
      console.error(`[PersistenceQueue] Failed to write session ${sessionId}:`, error);
      const record = this.#taken.get(folder);
      if (record && !this.#pending.has(folder)) this.#pending.set(folder, { record });
    } finally {
      this.#taken.delete(folder);
    }
  }

  #isSerialized(folder: string): boolean {
    const waiting = this.#pending.get(folder);
    return !waiting || serializeForAWhile(waiting.record);
  }

  #takePending(folder: string): SessionRecord | undefined {
    const waiting = this.#pending.get(folder);
    clearTimeout(waiting?.timer);
    this.#pending.delete(folder);
    return waiting?.record;
  }
}

export const sessionPersistenceQueue = new SessionPersistenceQueue();

/** Gives a function that runs tasks as they come, but only so many at the same time. */
function limitTasks(free: number): (task: () => Promise<void>) => Promise<void> {
  const waiting: (() => void)[] = [];
  return async (task) => {
    if (free > 0) free--;
    else await new Promise<void>((resolve) => waiting.push(resolve));
    await task();
    const next = waiting.shift();
    if (next) next();
    else free++;
  };
}
