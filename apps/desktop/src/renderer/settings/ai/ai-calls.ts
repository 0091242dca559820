import type { CredentialHealthIssue } from '@zentrove/core/credentials/credential-health';
import { DEFAULT_THINKING_LEVEL, type ThinkingLevel } from '@zentrove/core/models/thinking-levels';
import type { Outcome } from '#contract';
import type { LlmConnectionSetup, ManagedAuthStatus } from '#contract/channels/accounts';
import { createHostValue } from '../../environment/host-value.ts';
import { createSetting } from '../create-setting.ts';

// What the page "AI" asks of the host. A refusal rejects.

/** What keeps the stored credentials from being used. */
export const useCredentialIssues = createHostValue<CredentialHealthIssue[]>({
  initial: [],
  ask: async () => (await window.windowBridge.getCredentialHealth()).issues,
  listen: (_key, { askAgain }) => window.windowBridge.onLlmConnectionsChanged(askAgain),
});

/** Whether chats go by a key of the environment, since there is no connection. */
export const useKeyInEnvironment = createHostValue<boolean>({
  initial: false,
  ask: async () => (await window.windowBridge.getAuthState()).billing.hasCredentials,
  listen: (_key, { askAgain }) => window.windowBridge.onLlmConnectionsChanged(askAgain),
});

export const useManagedAccount = createHostValue<ManagedAuthStatus | undefined>({
  initial: undefined,
  ask: () => window.windowBridge.getManagedAuthStatus(),
  listen: (_key, { askAgain }) => window.windowBridge.onLlmConnectionsChanged(askAgain),
});

export const useDefaultThinkingLevel = createSetting<ThinkingLevel>({
  name: 'Thinking',
  initial: DEFAULT_THINKING_LEVEL,
  ask: () => window.windowBridge.getDefaultThinkingLevel(),
  save: (level) => window.windowBridge.setDefaultThinkingLevel(level),
});

export async function signOutOfAccount(): Promise<void> {
  await window.windowBridge.managedLogout();
}

export const chooseDefault = (slug: string) => orThrow(window.windowBridge.setDefaultLlmConnection(slug));

/** Changes what the setup names, and leaves the rest of the connection. */
export const changeConnection = (setup: LlmConnectionSetup) =>
  orThrow(window.windowBridge.setupLlmConnection(setup));

export const removeConnection = (slug: string) => orThrow(window.windowBridge.deleteLlmConnection(slug));

export const testConnection = (slug: string) => orThrow(window.windowBridge.testLlmConnection(slug));

async function orThrow(answer: Promise<Outcome>): Promise<void> {
  const { success, error } = await answer;
  if (!success) throw new Error(error ?? 'Nobody says why.');
}
