import { useAtomValue } from 'jotai';
import { createContext, use, type ReactNode } from 'react';
import type {
  AskUserQuestionResponse,
  CreateSessionOptions,
  Session,
  StructuredPromptEnvelope,
  Workspace,
} from '#contract';
import { sessionAtomFamily } from '../sessions/sessions.ts';
import type { PromptQueues } from '../sessions/usePromptQueues.ts';

/** What the window's root owns and its screens use. It holds no list of sessions and no transcript. */
export interface AppShellContextType {
  workspaces: Workspace[];
  activeWorkspaceId: string;
  pendingStructuredPrompts: PromptQueues;
  getDraft: (sessionId: string) => string;
  onInputChange: (sessionId: string, text: string) => void;
  onCreateSession: (workspaceId: string, options?: CreateSessionOptions) => Promise<Session>;
  onSendMessage: (sessionId: string, text: string) => void;
  onRespondToPermission: (
    sessionId: string,
    requestId: string,
    allowed: boolean,
    alwaysAllow: boolean,
  ) => void;
  onRespondToUserInput: (sessionId: string, requestId: string, response: AskUserQuestionResponse) => void;
}

const AppShellContext = createContext<AppShellContextType | null>(null);

export function AppShellProvider({ value, children }: { value: AppShellContextType; children: ReactNode }) {
  return <AppShellContext value={value}>{children}</AppShellContext>;
}

export function useAppShellContext(): AppShellContextType {
  const context = use(AppShellContext);
  if (!context) throw new Error('useAppShellContext must be used within an AppShellProvider');
  return context;
}

/** One session; only its own changes draw the caller anew. */
export function useSession(sessionId: string): Session | null {
  return useAtomValue(sessionAtomFamily(sessionId));
}

export function useActiveWorkspace(): Workspace | null {
  const { workspaces, activeWorkspaceId } = useAppShellContext();
  return workspaces.find(({ id }) => id === activeWorkspaceId) ?? null;
}

/** The prompt that the user has to answer next. */
export function usePendingStructuredPrompt(sessionId: string): StructuredPromptEnvelope | undefined {
  return useAppShellContext().pendingStructuredPrompts.get(sessionId)?.[0];
}
