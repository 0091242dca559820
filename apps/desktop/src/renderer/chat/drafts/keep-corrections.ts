import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';

/** A pause in typing that is long enough to keep what was typed. */
const PAUSE_MS = 500;
/** After these the page may be gone, or show another workspace. */
const TIMES_TO_SAVE = ['beforeunload', 'pagehide', 'blur', 'focusout'];

/** By request. */
const unsaved = new Map<string, DraftMessageRequest>();
let timer: number | undefined;
let stopListening = () => {};

/** Has the host keep a draft as the user has changed it, so that it outlives the page and the app. Typing never waits for that. */
export function keepCorrection(draft: DraftMessageRequest): void {
  if (unsaved.size === 0) listen();
  unsaved.set(draft.requestId, draft);
  clearTimeout(timer);
  timer = window.setTimeout(saveAll, PAUSE_MS);
}

function listen(): void {
  for (const time of TIMES_TO_SAVE) window.addEventListener(time, saveAll);
  const stopAnswering = window.windowBridge.onSaveRequested(saveAll);
  stopListening = () => {
    for (const time of TIMES_TO_SAVE) window.removeEventListener(time, saveAll);
    stopAnswering();
  };
}

function saveAll(): void {
  clearTimeout(timer);
  stopListening();
  for (const draft of unsaved.values()) {
    window.windowBridge
      .sessionCommand(draft.sessionId, { type: 'changeDraft', draft })
      .catch((error: unknown) => console.error('Failed to keep a changed draft:', error));
  }
  unsaved.clear();
}
