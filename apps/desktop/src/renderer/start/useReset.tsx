import { reasonOf } from '@zentrove/core/text/reason-of';
import { useCallback, useState } from 'react';
import { createLateComponent } from '../kit/display/late-module.ts';
import { toast } from '../kit/toasts/toast.ts';
import { resetApp } from './window-calls.ts';

const ResetConfirmationDialog = createLateComponent(
  async () => (await import('./ResetConfirmationDialog.tsx')).ResetConfirmationDialog,
);

/** Removes all sign-ins and settings of the app, once the user has confirmed it. */
export function useReset() {
  const [isAsking, setIsAsking] = useState(false);
  const onReset = useCallback(() => setIsAsking(true), []);
  const cancel = useCallback(() => setIsAsking(false), []);

  const reset = async () => {
    try {
      await resetApp();
    } catch (error) {
      console.error('Reset failed:', error);
      toast.error('The app could not be reset', { description: reasonOf(error) });
    } finally {
      setIsAsking(false);
    }
  };
  return {
    onReset,
    dialog: isAsking && <ResetConfirmationDialog open onConfirm={() => void reset()} onCancel={cancel} />,
  };
}
