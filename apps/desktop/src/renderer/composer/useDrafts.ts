import { useStore } from 'jotai';
import { useEffect, useState } from 'react';
import type { FileAttachment } from '#contract';
import { saveBeforeLeaving } from '../environment/unsaved-work.ts';
import type { PushGate } from '../workspace/push-gate.ts';
import { windowWorkspaceIdAtom } from '../workspace/workspace.ts';
import { forgetUnfinished } from './attachments/attached-files.ts';
import { createDrafts, type Drafts } from './drafts.ts';
import {
  deleteSessionDraftAttachments,
  getSessionDraftAttachments,
  setSessionDraftAttachments,
  type DraftAttachments,
} from './session-draft-attachments.ts';

/** The drafts of this window, for its root. They lie outside the rendered state: typing draws only the text field. */
export function useDrafts(gate: PushGate): Drafts {
  const [drafts] = useState(createDrafts);
  useEffect(() => {
    const endSaving = saveBeforeLeaving(drafts.saveAll);
    const stopListening = window.windowBridge.onDraftChanged((change) =>
      gate.pass(() => drafts.receive(change)),
    );
    return () => {
      endSaving();
      stopListening();
    };
  }, [drafts, gate]);
  return drafts;
}

/**
 * What is attached in each session and not sent. The window alone knows of it, and keeps it while it shows another workspace,
 * which may have sessions with the same ids.
 */
export function useDraftAttachments() {
  const store = useStore();
  const [attachments] = useState(() => {
    const workspaces = new Map<string | null, DraftAttachments>();
    const open = (): DraftAttachments => {
      const workspaceId = store.get(windowWorkspaceIdAtom);
      const drafts: DraftAttachments = workspaces.get(workspaceId) ?? new Map();
      workspaces.set(workspaceId, drafts);
      return drafts;
    };
    return {
      get: (sessionId: string) => getSessionDraftAttachments(open(), sessionId),
      change: (sessionId: string, files: readonly FileAttachment[]) =>
        setSessionDraftAttachments(open(), sessionId, files),
      drop(sessionId: string): void {
        forgetUnfinished(sessionId);
        deleteSessionDraftAttachments(open(), sessionId);
      },
      /** The window shows another workspace. What is still being read would land there. */
      forgetUnfinished: () => forgetUnfinished(),
    };
  });
  return attachments;
}
