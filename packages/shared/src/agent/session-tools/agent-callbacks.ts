import type { BaseAgent } from '../core/base-agent.ts';
import type { SessionModels } from './llm-tool.ts';
import type { SessionScopedToolCallbacks } from './session-registry.ts';

/** Has the tools of a session reach whoever runs its agent. What he sets on the agent is looked up at each call. */
export function createAgentCallbacks(agent: BaseAgent & SessionModels): SessionScopedToolCallbacks {
  return {
    onPlanSubmitted: (planPath) => agent.onPlanSubmitted?.(planPath),
    onAuthRequest: (request) => agent.onAuthRequest?.(request),
    onCredentialRequest: async (request) => {
      const { requestId, sourceSlug } = request;
      const error = 'Credential callback unavailable';
      return agent.onCredentialRequest?.(request) ?? { requestId, sourceSlug, success: false, error };
    },
    onDraftMessageRequest: (request) => agent.onDraftMessageRequest?.(request),
    onServerStart: async (source) => agent.onServerStart?.(source) ?? false,
    models: agent,
  };
}
