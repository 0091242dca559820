/** A pause in typing that is long enough to save what was typed. */
const PAUSE_MS = 500;

export type Drafts = ReturnType<typeof createDrafts>;

/**
 * What the user has written in each session and not sent. The host keeps it, so that it outlives the page and the app,
 * but typing never waits for the host.
 */
export function createDrafts() {
  let texts = new Map<string, string>();
  const timers = new Map<string, number>();

  async function save(sessionId: string): Promise<void> {
    clearTimeout(timers.get(sessionId));
    timers.delete(sessionId);
    try {
      await window.windowBridge.setDraft(sessionId, texts.get(sessionId) ?? '');
    } catch (error) {
      console.error('Failed to save a draft:', error);
    }
  }

  return {
    async load(): Promise<void> {
      try {
        texts = new Map(Object.entries(await window.windowBridge.getAllDrafts()));
      } catch (error) {
        console.error('Failed to load the drafts:', error);
      }
    },
    get: (sessionId: string): string => texts.get(sessionId) ?? '',
    change(sessionId: string, text: string): void {
      const isBeginning = !texts.get(sessionId);
      texts.set(sessionId, text);
      clearTimeout(timers.get(sessionId));
      // A message that was sent must not come back, whatever happens next. And when one begins, the agent gets ready for it.
      if (!text || isBeginning) return void save(sessionId);
      timers.set(
        sessionId,
        window.setTimeout(() => void save(sessionId), PAUSE_MS),
      );
    },
    /** For a page that is about to go. */
    saveAll(): void {
      for (const sessionId of timers.keys()) void save(sessionId);
    },
  };
}
