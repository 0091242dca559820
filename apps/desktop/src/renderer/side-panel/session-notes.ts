import { mergeTexts } from '@zentrove/core/text/merge-texts';
import { reasonOf } from '@zentrove/core/text/reason-of';
import { saveBeforeLeaving, TYPING_PAUSE_MS } from '../environment/unsaved-work.ts';
import { toast } from '../kit/toasts/toast.ts';

/** A file may be unreadable or a disk full for a while. */
const TRY_AGAIN_MS = 3000;

export interface NotesState {
  text: string;
  /** False until the notes have come: what is typed before that would take their place. */
  isOpen: boolean;
  /** Why they cannot be read or saved just now. */
  problem?: string;
}

export type SessionNotes = ReturnType<typeof createSessionNotes>;

/** The notes that are shown, and those with something that the host does not have yet. By workspace and session. */
const notes = new Map<string, SessionNotes>();

/** Gives the notes of a session, with what could not be saved the last time. */
export function getSessionNotes(workspaceId: string, sessionId: string): SessionNotes {
  const key = `${workspaceId}/${sessionId}`;
  const known = notes.get(key);
  if (known) return known;
  const created = createSessionNotes(workspaceId, sessionId, () => notes.delete(key));
  notes.set(key, created);
  return created;
}

/**
 * What the user notes of a session. The host keeps it in a file, where the agent and other windows write too: what comes from
 * there is joined with what is typed here.
 */
function createSessionNotes(workspaceId: string, sessionId: string, forget: () => void) {
  const listeners = new Set<() => void>();
  let state: NotesState = { text: '', isOpen: false };
  /** What the host has, or will have once it has answered. */
  let stored = '';
  /** The host counts on another try, also when the user has taken back what it could not save. */
  let isRefused = false;
  let timer: number | undefined;
  /** Only the answer to the newest question counts. */
  let newest = 0;
  let endFollowing = (): void => {};
  let endSaving = (): void => {};

  function show(change: Partial<NotesState>): void {
    state = { ...state, problem: undefined, ...change };
    for (const listener of listeners) listener();
  }

  function tryAgain(task: () => Promise<void>): void {
    clearTimeout(timer);
    if (listeners.size > 0) timer = window.setTimeout(() => void task(), TRY_AGAIN_MS);
  }

  async function load(): Promise<void> {
    const own = (newest += 1);
    try {
      const text = await window.windowBridge.getSessionNotes(sessionId);
      if (own !== newest) return;
      const before = stored;
      stored = text;
      show({ text: state.isOpen ? mergeTexts(before, state.text, text) : text, isOpen: true });
      if (state.text !== stored) saveSoon();
    } catch (error) {
      if (own !== newest) return;
      show({ problem: reasonOf(error) });
      tryAgain(load);
    }
  }

  async function save(): Promise<void> {
    clearTimeout(timer);
    const { text, isOpen } = state;
    if (!isOpen || (text === stored && !isRefused)) return;
    const own = (newest += 1);
    const basis = stored;
    stored = text;
    try {
      const joined = await window.windowBridge.setSessionNotes({ sessionId, workspaceId, text, basis });
      isRefused = false;
      if (own !== newest) return;
      stored = joined;
      show({ text: mergeTexts(text, state.text, joined) });
    } catch (error) {
      // Also when another question is under way: what the host does not have must not count as stored.
      if (stored === text) stored = basis;
      isRefused = true;
      if (own !== newest) return;
      show({ problem: reasonOf(error) });
      tryAgain(save);
      if (listeners.size === 0)
        toast.error('Your notes could not be saved', { description: reasonOf(error) });
    }
  }

  function saveSoon(): void {
    clearTimeout(timer);
    timer = window.setTimeout(() => void save(), TYPING_PAUSE_MS);
  }

  /** Notes that nobody shows are kept only while the host does not have them, and tried again before the window goes. */
  async function leave(): Promise<void> {
    await save();
    if (listeners.size > 0 || state.text !== stored || isRefused) return;
    endSaving();
    forget();
  }

  return {
    read: () => state,
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      if (listeners.size === 1) {
        endSaving = saveBeforeLeaving(save);
        endFollowing = window.windowBridge.onSessionFilesChanged((id) => {
          if (id === sessionId) void load();
        });
        void load();
      }
      return () => {
        listeners.delete(listener);
        if (listeners.size > 0) return;
        endFollowing();
        void leave();
      };
    },
    type(text: string): void {
      show({ text });
      saveSoon();
    },
  };
}
