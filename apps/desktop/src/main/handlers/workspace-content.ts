import type { WORKSPACE_CONTENT_CHANNELS } from '#contract/channels/workspace-content';
import type { HandlersOf } from './handlers-of.ts';

export const workspaceContentHandlers: HandlersOf<typeof WORKSPACE_CONTENT_CHANNELS> = {};
