import type { ACCOUNT_CHANNELS } from '#contract/channels/accounts';
import type { HandlersOf } from './handlers-of.ts';

export const accountHandlers: HandlersOf<typeof ACCOUNT_CHANNELS> = {};
