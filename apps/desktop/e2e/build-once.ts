import { buildApp } from '../../../scripts/prepare.mjs';

/** Journeys run at the same time and share one build. */
export default async function buildOnce(): Promise<void> {
  process.env.ZENTROVE_BUILD = await buildApp();
}
