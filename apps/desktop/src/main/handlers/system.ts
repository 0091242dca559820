import type { SYSTEM_CHANNELS } from '#contract/channels/system';
import type { HandlersOf } from './handlers-of.ts';

export const systemHandlers: HandlersOf<typeof SYSTEM_CHANNELS> = {};
