import { useEffect, useState } from 'react';
import { saveUnsavedWork } from '../environment/unsaved-work.ts';
import { useModalRegistry } from '../kit/dialogs/ModalContext.tsx';
import { answerCloseRequests, answerSaveRequests } from './window-calls.ts';

/** How long files may keep a window open, in milliseconds. What was typed is safe before that. */
const PATIENCE = 5000;

/**
 * Before the window closes, it hands over to the host what only it knows.
 * @param settleMessages settles when the host has every message that the user has sent
 */
export function useWindowCloseHandler(settleMessages: () => Promise<void>): void {
  const { closeTopModal } = useModalRegistry();
  const [save] = useState(() => async () => {
    const isAllSaved = Promise.all([saveUnsavedWork(), settleMessages()]);
    await Promise.race([isAllSaved, new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
  });
  useEffect(() => answerCloseRequests(closeTopModal, save), [closeTopModal, save]);
  useEffect(() => answerSaveRequests(save), [save]);
}
