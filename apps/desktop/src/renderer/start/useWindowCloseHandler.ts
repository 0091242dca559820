import { useEffect } from 'react';
import { useModalRegistry } from '../kit/dialogs/ModalContext.tsx';
import { answerCloseRequests, answerSaveRequests } from './window-calls.ts';

/** @param save hands over to the host what only this window knows; settles when the host has it */
export function useWindowCloseHandler(save: () => Promise<void>): void {
  const { closeTopModal } = useModalRegistry();
  useEffect(() => answerCloseRequests(closeTopModal, save), [closeTopModal, save]);
  useEffect(() => answerSaveRequests(save), [save]);
}
