import { useCallback, useState } from 'react';
import { createLateComponent } from '../kit/display/late-module.ts';

const ResetApp = createLateComponent(async () => (await import('./ResetApp.tsx')).ResetApp);

/** Lets the user reset the app. */
export function useReset() {
  const [isAsking, setIsAsking] = useState(false);
  const onReset = useCallback(() => setIsAsking(true), []);
  const close = useCallback(() => setIsAsking(false), []);
  return { onReset, dialog: isAsking && <ResetApp onClose={close} /> };
}
