import { reasonOf } from '@zentrove/core/text/reason-of';
import { toast } from '../kit/toasts/toast.ts';
import { ResetConfirmationDialog } from './ResetConfirmationDialog.tsx';
import { resetApp } from './window-calls.ts';

/** Removes all sign-ins and settings of the app, once the user has confirmed it. */
export function ResetApp({ onClose }: { onClose: () => void }) {
  const reset = async () => {
    try {
      await resetApp();
    } catch (error) {
      console.error('Reset failed:', error);
      toast.error('The app could not be reset', { description: reasonOf(error) });
    } finally {
      onClose();
    }
  };
  return <ResetConfirmationDialog open onConfirm={() => void reset()} onCancel={onClose} />;
}
