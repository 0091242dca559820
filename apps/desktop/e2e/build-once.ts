import { buildApp } from '../../../scripts/prepare.mjs';

/** Journeys run at the same time and share one build. */
export default buildApp;
