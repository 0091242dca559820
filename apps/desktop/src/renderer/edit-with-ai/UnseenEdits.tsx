import { atom, useAtomValue } from 'jotai';
import { usePendingStructuredPrompt } from '../shell-context/AppShellContext.tsx';
import { useStopUnseen } from './useStopUnseen.ts';

/** The sessions of popovers that have gone with their page, most often since the agent has changed what that page shows. */
export const unseenEditsAtom = atom<ReadonlySet<string>>(new Set<string>());

/** Lets their agents end what they have begun. */
export function UnseenEdits() {
  return [...useAtomValue(unseenEditsAtom)].map((id) => <UnseenEdit key={id} id={id} />);
}

function UnseenEdit({ id }: { id: string }) {
  useStopUnseen(false, id, usePendingStructuredPrompt(id) !== undefined);
  return null;
}
