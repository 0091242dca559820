import { hideRepositories } from '../claude/repository-guard.ts';
import { installInterceptor } from './intercepted-fetch.ts';

// Runs in the agent's process before the agent itself.

hideRepositories();
installInterceptor();
