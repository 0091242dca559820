import type { PermissionMode } from '@zentrove/core/permissions/permission';
import { useEffect } from 'react';
import { changePermissionMode } from '../sessions/session-calls.ts';

interface PlanApproval {
  sessionId?: string;
  text?: string;
  planPath?: string;
}

/** Sends what starts the plan that the user has accepted on its card. In "Explore" the agent could not carry it out. */
export function usePlanApproval(
  sessionId: string,
  permissionMode: PermissionMode | undefined,
  onSendMessage: (sessionId: string, text: string) => void,
): void {
  useEffect(() => {
    const listen = (name: string, accept: (approval: PlanApproval) => void) => {
      const listener = (event: Event) => {
        const approval = (event as CustomEvent<PlanApproval>).detail;
        if (approval.sessionId !== sessionId) return;
        const ready = permissionMode === 'safe' ? changePermissionMode(sessionId, 'allow-all') : undefined;
        void Promise.resolve(ready).then(() => accept(approval));
      };
      window.addEventListener(name, listener);
      return () => window.removeEventListener(name, listener);
    };
    const stops = [
      listen('zentrove:approve-plan', ({ text = '' }) => onSendMessage(sessionId, text)),
      listen('zentrove:approve-plan-with-compact', ({ planPath }) => {
        // The compacted conversation no longer holds the plan.
        const text = planPath
          ? `Read the plan at ${planPath} and execute it.`
          : 'Plan approved, please execute.';
        onSendMessage(sessionId, '/compact');
        onSendMessage(sessionId, text);
      }),
    ];
    return () => stops.forEach((stop) => stop());
  }, [sessionId, permissionMode, onSendMessage]);
}
