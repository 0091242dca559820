import { reasonOf } from '@zentrove/core/text/reason-of';
import { useCallback, useState } from 'react';
import { createLateModule } from '../kit/display/late-module.ts';
import { toast } from '../kit/toasts/toast.ts';
import { resetApp } from './window-calls.ts';

const useDialog = createLateModule(() => import('./ResetConfirmationDialog.tsx'));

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
  return { onReset, dialog: isAsking && <ResetDialog onConfirm={() => void reset()} onCancel={cancel} /> };
}

function ResetDialog(props: { onConfirm: () => void; onCancel: () => void }) {
  const module = useDialog();
  return module && <module.ResetConfirmationDialog open {...props} />;
}
