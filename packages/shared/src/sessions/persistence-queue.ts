import { setImmediate as nextTurn } from 'node:timers/promises';
import { debug } from '@zentrove/core/logging/debug';
import { serializeForAWhile, writeSessionFile, type SessionRecord } from './session-file-writer.ts';

/** Status and label edits change thousands of sessions at once, and each write keeps files open. */
const MAX_WRITES_AT_ONCE = 16;

/**
 * The one writer of session files. It keeps the latest record of each session and writes it when the session has been
 * quiet for a while, or at once when somebody asks. No member throws: a record that could not be written waits for
 * the next flush, unless a newer one takes its place.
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
    const { id } = record;
    clearTimeout(this.#pending.get(id)?.timer);
    const timer = setTimeout(() => void this.write(id), this.#debounceMs);
    this.#pending.set(id, { record, timer });
  }

  /** Writes what waits of a session, after a write of it that is running. */
  async write(sessionId: string): Promise<void> {
    while (this.#writeInProgress.has(sessionId)) await this.#writeInProgress.get(sessionId);
    if (!this.#pending.has(sessionId)) return;
    const write = this.#whenFree(() => this.#writePending(sessionId));
    this.#writeInProgress.set(sessionId, write);
    await write;
    this.#writeInProgress.delete(sessionId);
  }

  /** Writes a session now. Settles when that has ended, well or not. */
  async flush(sessionId: string): Promise<void> {
    clearTimeout(this.#pending.get(sessionId)?.timer);
    await this.write(sessionId);
  }

  async flushAll(): Promise<void> {
    const sessionIds = new Set([...this.#pending.keys(), ...this.#writeInProgress.keys()]);
    await Promise.all([...sessionIds].map((id) => this.flush(id)));
  }

  /** Forgets what waits of a session. A write that is running ends, but is not tried again. */
  cancel(sessionId: string): void {
    this.#taken.delete(sessionId);
    if (!this.#pending.has(sessionId)) return;
    this.#takePending(sessionId);
    debug(`[PersistenceQueue] Cancelled pending write for session ${sessionId}`);
  }

  hasPending(sessionId: string): boolean {
    return this.#pending.has(sessionId);
  }

  get pendingCount(): number {
    return this.#pending.size;
  }

  /** Tells whether a write of the session is pending or running, so that its file is about to change. */
  isWriting(sessionId: string): boolean {
    return this.#pending.has(sessionId) || this.#writeInProgress.has(sessionId);
  }

  /** Gives the latest record of a session as long as it may not be in the file. */
  getUnsaved(sessionId: string): SessionRecord | undefined {
    return this.#pending.get(sessionId)?.record ?? this.#taken.get(sessionId);
  }

  async #writePending(sessionId: string): Promise<void> {
    try {
      // The record still waits while its transcript is serialised: a newer one replaces it, and `cancel` drops it.
      while (!this.#isSerialized(sessionId)) await nextTurn();
      const record = this.#takePending(sessionId);
      if (!record) return;
      this.#taken.set(sessionId, record);
      await writeSessionFile(record);
      debug(`[PersistenceQueue] Wrote session ${sessionId}`);
    } catch (error) {
      console.error(`[PersistenceQueue] Failed to write session ${sessionId}:`, error);
      const record = this.#taken.get(sessionId);
      if (record && !this.#pending.has(sessionId)) this.#pending.set(sessionId, { record });
    } finally {
      this.#taken.delete(sessionId);
    }
  }

  #isSerialized(sessionId: string): boolean {
    const waiting = this.#pending.get(sessionId);
    return !waiting || serializeForAWhile(waiting.record);
  }

  #takePending(sessionId: string): SessionRecord | undefined {
    const waiting = this.#pending.get(sessionId);
    clearTimeout(waiting?.timer);
    this.#pending.delete(sessionId);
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
