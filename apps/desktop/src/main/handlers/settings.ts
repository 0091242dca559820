import type { SETTINGS_CHANNELS } from '#contract/channels/settings';
import type { HandlersOf } from './handlers-of.ts';

export const settingsHandlers: HandlersOf<typeof SETTINGS_CHANNELS> = {};
