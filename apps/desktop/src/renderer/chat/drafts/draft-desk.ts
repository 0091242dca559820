import type { DraftMessageRequest, DraftMessageState } from '@zentrove/core/requests/draft-message';
import { atom } from 'jotai';

/** How the drafts of a session lie before the user. */
export interface DraftDesk {
  /** The one that is open. The others are tabs. */
  openId?: string;
  /** Those that have lain there already. */
  knownIds: readonly string[];
}

/** What the user has changed in a draft. */
interface Correction {
  /** The draft as it came. Another one with its id is one of which nothing was changed. */
  request: DraftMessageRequest;
  draft: DraftMessageState;
}

/** By session. The user finds them as he has left them, whatever he looks at meanwhile. */
export const draftDesksAtom = atom<ReadonlyMap<string, DraftDesk>>(new Map());
/** By request. */
export const correctionsAtom = atom<ReadonlyMap<string, Correction>>(new Map());

export const EMPTY_DESK: DraftDesk = { knownIds: [] };

/** Opens the newest of the drafts that have just come, unless the user writes in another one. */
export function arrangeDesk(desk: DraftDesk, ids: readonly string[], isWriting: boolean): DraftDesk {
  const openId = ids.find((id) => id === desk.openId);
  const newId =
    openId !== undefined && isWriting ? undefined : ids.findLast((id) => !desk.knownIds.includes(id));
  const next = { openId: newId ?? openId, knownIds: ids };
  const isSame = next.openId === desk.openId && ids.join() === desk.knownIds.join();
  return isSame ? desk : next;
}

export function findCorrection(
  corrections: ReadonlyMap<string, Correction>,
  request: DraftMessageRequest,
): DraftMessageState | undefined {
  const correction = corrections.get(request.requestId);
  const isOfThis = (['message', 'subject', 'to'] as const).every(
    (field) => correction?.request[field] === request[field],
  );
  return isOfThis ? correction?.draft : undefined;
}
