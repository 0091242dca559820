import { useEffect, useState } from 'react';
import { saveUnsavedWork } from '../environment/unsaved-work.ts';
import { useModalRegistry } from '../kit/dialogs/ModalContext.tsx';
import { answerCloseRequests, answerSaveRequests } from './window-calls.ts';

/** How long the files of a sent message may keep a window open, in milliseconds. Its text is safe before that. */
const PATIENCE = 5000;

interface Belongings {
  /** Settles when the host has what the user has typed. */
  saveTexts: () => Promise<void>;
  /** Settles when the host has every message that the user has sent. */
  settleMessages: () => Promise<void>;
}

/** Before the window closes, it hands over to the host what only it knows. */
export function useWindowCloseHandler({ saveTexts, settleMessages }: Belongings): void {
  const { closeTopModal } = useModalRegistry();
  const [save] = useState(() => async () => {
    await Promise.all([saveTexts(), saveUnsavedWork()]);
    await Promise.race([settleMessages(), new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
  });
  useEffect(() => answerCloseRequests(closeTopModal, save), [closeTopModal, save]);
  useEffect(() => answerSaveRequests(save), [save]);
}
