import { useEffect } from 'react';
import { useModalRegistry } from '../kit/dialogs/ModalContext.tsx';
import { answerCloseRequests } from './window-calls.ts';

export function useWindowCloseHandler(): void {
  const { closeTopModal } = useModalRegistry();
  useEffect(() => answerCloseRequests(closeTopModal), [closeTopModal]);
}
