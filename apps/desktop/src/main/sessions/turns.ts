import { generateMessageId, type SendMessageOptions } from '#contract';
import { sessionLog } from '../logger.ts';
import { keepArrivedText, processAgentEvent } from './agent-events/process-agent-event.ts';
import type { HeldSessions } from './held-sessions.ts';
import type { ManagedSession } from './managed-session.ts';
import { getSessionAgent, lockConnection } from './session-agent.ts';
import { persistSession, saveInTime, saveNow } from './session-files.ts';
import { prepareSources } from './session-sources.ts';
import { createInitialTitle } from './session-title.ts';
import {
  addMessage,
  createInterruption,
  endOpenTools,
  findLastAnswerId,
  findQuestion,
} from './transcript.ts';
import { isSentByUser, markSentByUser } from './turn-mode.ts';

/** How long a stopped turn may take to end before the session goes on without it. */
const STOP_TIMEOUT_MS = 5000;

/** Runs the turns of all sessions, one at a time in each. What comes while one runs has its turn afterwards. */
export class Turns {
  readonly #sessions: HeldSessions;
  readonly #isViewed: (session: ManagedSession) => boolean;
  readonly #running = new Set<Promise<void>>();
  #isClosing = false;

  /** @param isViewed whether the user looks at a session, so that its answer counts as read */
  constructor(sessions: HeldSessions, isViewed: (session: ManagedSession) => boolean) {
    this.#sessions = sessions;
    this.#isViewed = isViewed;
  }

  /** Settles when the message's turn is over or the message waits, and never rejects. */
  send(session: ManagedSession, text: string, options: SendMessageOptions): Promise<void> {
    if (this.#isClosing) throw new Error('Zentrove is closing');
    const id = options.optimisticMessageId ?? generateMessageId();
    if (!session.isProcessing) return this.#start(session, text, id, true);
    const waiting = markSentByUser({ id, content: text, createdAt: Date.now() });
    this.#sessions.changeSession(session, { queuedMessages: [...(session.queuedMessages ?? []), waiting] });
    void saveNow(session);
    return Promise.resolve();
  }

  /** Gives the next waiting message its turn, and tells whether there was one. */
  startNext(session: ManagedSession): boolean {
    if (session.isProcessing || this.#isClosing) return false;
    const [next, ...queuedMessages] = session.queuedMessages ?? [];
    if (!next) return false;
    this.#sessions.changeSession(session, { queuedMessages });
    void this.#start(session, next.content, next.id, isSentByUser(next));
    return true;
  }

  /** Has the agent of a session ready for a message that the user begins to write. */
  async prepare(session: ManagedSession): Promise<void> {
    if (session.isProcessing || this.#isClosing) return;
    try {
      const agent = await getSessionAgent(session, this.#sessions);
      if (!this.#isClosing) await agent.prepare();
    } catch (error) {
      sessionLog.warn('Cannot prepare the agent of session', session.id, error);
    }
  }

  /** A silent stop leaves no word about it in the transcript. */
  stop(session: ManagedSession, silent = false): void {
    if (!session.isProcessing || session.stopRequested) return;
    sessionLog.info('Stopping session', session.id);
    session.stopRequested = true;
    session.agent?.forceAbort();
    keepArrivedText(session, this.#sessions);
    endOpenTools(session, { toolStatus: 'error', toolResult: 'Interrupted', isError: true });
    const message = silent ? undefined : addMessage(session, createInterruption(session));
    this.#sessions.events.send(session, { type: 'interrupted', message });
    persistSession(session);
    const { processingGeneration } = session;
    setTimeout(() => this.#end(session, processingGeneration), STOP_TIMEOUT_MS).unref();
  }

  /** Ends all turns and agents, and waits until nothing that they have started still runs. */
  async close(): Promise<void> {
    this.#isClosing = true;
    const sessions = this.#sessions.list();
    for (const session of sessions) this.stop(session);
    await Promise.all(sessions.map((session) => session.agent?.destroy()));
    await Promise.all(this.#running);
  }

  #start(session: ManagedSession, text: string, messageId: string, isUsersTurn: boolean): Promise<void> {
    session.isUsersTurn = isUsersTurn;
    const turn = this.#run(session, text, messageId).finally(() => this.#running.delete(turn));
    this.#running.add(turn);
    return turn;
  }

  async #run(session: ManagedSession, text: string, optimisticMessageId: string): Promise<void> {
    const { processingGeneration } = session;
    const { events } = this.#sessions;
    session.isProcessing = true;
    try {
      this.#addUserMessage(session, text, optimisticMessageId);
      lockConnection(session, this.#sessions);
      const agent = await getSessionAgent(session, this.#sessions);
      if (!session.stopRequested) await prepareSources(session, agent);
      if (session.processingGeneration !== processingGeneration) return;
      if (session.stopRequested) agent.missMessage();
      let hasFailed = false;
      for await (const event of session.stopRequested ? [] : agent.chat(text)) {
        if (session.processingGeneration !== processingGeneration) return;
        // What is still on its way after a stop would start a new text in the windows.
        if (session.stopRequested && event.type !== 'complete') continue;
        const isError = event.type === 'error' || event.type === 'typed_error';
        if (hasFailed && event.type !== 'complete' && !isError) {
          // For the windows the turn had ended with its error.
          hasFailed = false;
          const message = findQuestion(session);
          if (message) events.send(session, { type: 'user_message', message, status: 'accepted' });
        }
        hasFailed ||= isError;
        processAgentEvent(session, event, this.#sessions);
        if (event.type !== 'text_delta') persistSession(session);
        saveInTime(session);
      }
    } catch (error) {
      sessionLog.error('Turn failed in session', session.id, error);
      const { content, timestamp } = addMessage(session, {
        role: 'error',
        content: error instanceof Error ? error.message : String(error),
      });
      events.send(session, { type: 'error', error: content, timestamp });
    }
    this.#end(session, processingGeneration);
  }

  /** Ends a turn once: by itself, or by the time limit after a stop. Then the next message has its turn. */
  #end(session: ManagedSession, processingGeneration: number): void {
    if (session.processingGeneration !== processingGeneration) return;
    session.processingGeneration += 1;
    session.isProcessing = false;
    session.stopRequested = false;
    session.currentStatus = undefined;
    const answerId = findLastAnswerId(session);
    if (answerId !== undefined && answerId !== session.lastReadMessageId) {
      const isViewed = this.#isViewed(session);
      this.#sessions.changeSession(session, {
        hasUnread: !isViewed,
        lastReadMessageId: isViewed ? answerId : session.lastReadMessageId,
      });
    }
    if (!this.startNext(session)) {
      const { tokenUsage, hasUnread } = session;
      this.#sessions.events.send(session, { type: 'complete', tokenUsage, hasUnread });
    }
    persistSession(session);
  }

  #addUserMessage(session: ManagedSession, text: string, optimisticMessageId: string): void {
    const message = addMessage(session, { role: 'user', content: text });
    this.#sessions.events.send(session, {
      type: 'user_message',
      message,
      status: 'accepted',
      optimisticMessageId,
    });
    this.#sessions.changeSession(session, {
      lastMessageAt: message.timestamp,
      name: session.name ?? createInitialTitle(text),
    });
    persistSession(session);
    void saveNow(session);
  }
}
