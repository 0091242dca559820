// The contract between host and windows, in one place: every record and name that both use. What carries it from one to
// the other, the channel table, is `channels.ts`.

export * from '@zentrove/core';
export {
  DEFAULT_THINKING_LEVEL,
  THINKING_LEVELS,
  type ThinkingLevel,
} from '@zentrove/shared/agent/thinking-levels';
export type { AuthState, SetupNeeds } from '@zentrove/shared/auth/auth-state';
export type {
  LlmAuthType,
  LlmConnection,
  LlmConnectionWithStatus,
  LlmProviderType,
} from '@zentrove/shared/config/llm-connection';
export type * from '@zentrove/shared/credentials/credential-health';
export type {
  QueuedMessageOptions,
  SessionFamily,
  StoredQueuedMessageItem as QueuedMessageItem,
} from '@zentrove/shared/sessions/stored-session';
export type { LoadedSkill, SkillMetadata } from '@zentrove/shared/skills/skill';
export type * from '@zentrove/shared/sources/packaged-source';
export type { LoadedSource } from '@zentrove/shared/sources/source';
export type { FolderSourceConfig, SourceConnectionStatus } from '@zentrove/shared/sources/source-config';

export type { WindowBridgeApi } from './channels.ts';
export type * from './channels/accounts.ts';
export type * from './channels/sessions.ts';
export type * from './channels/settings.ts';
export type * from './channels/system.ts';
export type * from './channels/workspace-content.ts';
export * from './deep-link.ts';
export * from './draft-approval.ts';
export * from './menu-schema.ts';
export * from './navigation-state.ts';
export type * from './outcome.ts';
export type * from './prompts.ts';
export * from './route-parser.ts';
export * from './routes.ts';
export type * from './session-command.ts';
export type * from './session-event.ts';
export type * from './session.ts';
export * from './settings-registry.ts';
