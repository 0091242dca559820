import { isRecord } from '@zentrove/core/json/is-record';
import { decidesHowToThink } from '@zentrove/core/models/models';

/** The SDK takes a model that is newer than itself for an old one, and the model would refuse each request. */
export function askAsNewerModelsWant(body: Record<string, unknown>): void {
  if (typeof body.model !== 'string' || !decidesHowToThink(body.model)) return;
  delete body.temperature;
  if (isRecord(body.thinking) && body.thinking.type === 'enabled') body.thinking = { type: 'adaptive' };
}
