/** A pause in typing that is long enough to save what was typed, in milliseconds. */
export const TYPING_PAUSE_MS = 500;

type Save = () => Promise<void> | void;

const saves = new Set<Save>();
/** What is under way for the workspace that the window shows. */
const works = new Set<Promise<unknown>>();

/**
 * Has something saved that only the window knows, before the window closes or shows another workspace. To be called by
 * whoever holds such a thing; gives the function that ends this.
 */
export function saveBeforeLeaving(save: Save): () => void {
  saves.add(save);
  return () => void saves.delete(save);
}

/** Has the window stay where it is until this work for its workspace is done. */
export async function finishBeforeLeaving(work: Promise<unknown>): Promise<void> {
  works.add(work);
  await work.finally(() => works.delete(work));
}

/** Settles when the host has all of it. What cannot be saved tells of that by itself. */
export async function saveUnsavedWork(): Promise<void> {
  await Promise.all([...saves].map((save) => save()));
  // Meanwhile, the user may have begun something else.
  while (works.size > 0) await Promise.allSettled(works);
}

/** A page that is loaded anew is asked nothing by the host. After the last one, the user may go on in another window. */
for (const time of ['beforeunload', 'pagehide', 'blur']) {
  window.addEventListener(time, () => void saveUnsavedWork());
}
