import { takeWayOut } from './way-out.ts';

// Runs in the agent's process, whose requests take the same way as the host's.

takeWayOut();
