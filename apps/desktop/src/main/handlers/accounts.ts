import type { ACCOUNT_CHANNELS } from '#contract/channels/accounts';
import { trackUiEvent } from '../analytics/analytics.ts';
import type { HandlersOf } from './handlers-of.ts';

export const accountHandlers: HandlersOf<typeof ACCOUNT_CHANNELS> = {
  ANALYTICS_TRACK_UI: (_sender, event) => trackUiEvent(event),
};
