import { handleSourceTest } from '@zentrove/session-tools-core/source-test/source-test';
import { createClaudeContext } from './session-tools-context.ts';

/** Tries out a source as an agent does, for the user, and notes in its settings how that went. */
export async function trySource(workspaceRoot: string, sourceSlug: string): Promise<void> {
  const nobodyAsks = (): never => {
    throw new Error('Nothing is asked while a source is tried out.');
  };
  const context = createClaudeContext({
    sessionId: '',
    workspacePath: workspaceRoot,
    onPlanSubmitted: nobodyAsks,
    onAuthRequest: nobodyAsks,
    onCredentialRequest: nobodyAsks,
    onDraftMessageRequest: nobodyAsks,
  });
  await handleSourceTest(context, { sourceSlug });
}
