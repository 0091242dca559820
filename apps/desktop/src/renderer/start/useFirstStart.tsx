import type { SetupNeeds } from '@zentrove/core/auth/auth-state';
import { useEffect, useState } from 'react';
import { createLateComponent } from '../kit/display/late-module.ts';
import { findMissingSetup } from './window-calls.ts';

const FirstStart = createLateComponent(async () => (await import('./FirstStart.tsx')).FirstStart);

/**
 * Asks whether agents can answer, and leads whoever has to set that up first. `isSetUp` is undefined until the host has said so.
 * @param refreshWorkspaces takes over what a sign-in has changed in them
 */
export function useFirstStart(refreshWorkspaces: () => Promise<void>) {
  const [missing, setMissing] = useState<SetupNeeds | null>();
  useEffect(() => {
    void findMissingSetup().then((needs) => {
      if (needs) FirstStart.preload();
      setMissing(needs);
    });
  }, []);

  async function finish(): Promise<void> {
    try {
      await refreshWorkspaces();
    } catch (error) {
      console.error('Failed to list the workspaces:', error);
    }
    setMissing(null);
  }
  return {
    isSetUp: missing === undefined ? undefined : missing === null,
    firstStart: missing && <FirstStart needs={missing} onDone={() => void finish()} />,
  };
}
