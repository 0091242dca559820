import { atom } from 'jotai';
import { atomFamily } from 'jotai-family';
import type { BackgroundTask } from './background-tasks.ts';

/** The running tasks of each session, in the order in which the window has heard of them. */
export const backgroundTasksAtomFamily = atomFamily((_sessionId: string) => atom<BackgroundTask[]>([]));
