import { useStore } from 'jotai';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { Workspace } from '#contract';
import { catchUp } from '../sessions/event-processor/processor.ts';
import { recordEventsDuring } from '../sessions/recorded-events.ts';
import { createSessionAtom, initializeSessionsAtom } from '../sessions/sessions.ts';
import { windowWorkspaceIdAtom } from '../workspace/workspace.ts';
import { loadWindowContent } from './window-calls.ts';

export type AppState =
  | { state: 'loading' }
  | { state: 'ready'; workspaceId: string; workspaces: Workspace[] }
  | { state: 'failed'; reason: string };

/** Learns from the host which workspace the window shows, and loads it together with the user's drafts. */
export function useStartUp(loadDrafts: () => Promise<void>): { appState: AppState; retry: () => void } {
  const store = useStore();
  const [appState, setAppState] = useState<AppState>({ state: 'loading' });
  const hasStarted = useRef(false);

  const start = useCallback(async () => {
    setAppState({ state: 'loading' });
    try {
      const { answer, events } = await recordEventsDuring(() =>
        Promise.all([loadWindowContent(), loadDrafts()]),
      );
      const [{ workspaceId, workspaces, ...content }] = answer;
      const sessions = content.sessions.map((session) => catchUp(session, events));
      store.set(windowWorkspaceIdAtom, workspaceId);
      store.set(initializeSessionsAtom, sessions);
      // A new workspace greets its user with a chat to write in.
      if (sessions.length === 0) await store.set(createSessionAtom, workspaceId);
      setAppState({ state: 'ready', workspaceId, workspaces });
    } catch (error) {
      console.error('Failed to load the workspace:', error);
      setAppState({ state: 'failed', reason: error instanceof Error ? error.message : String(error) });
    }
  }, [store, loadDrafts]);

  useEffect(() => {
    // React runs effects twice during development; a second start would create a second first chat.
    if (hasStarted.current) return;
    hasStarted.current = true;
    void start();
  }, [start]);

  return { appState, retry: () => void start() };
}
