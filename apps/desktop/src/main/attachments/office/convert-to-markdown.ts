import { Worker } from 'node:worker_threads';
import converterThread from './converter-thread.ts?node-script';

const LONGEST_WORK_MS = 60_000;
const MOST_MEMORY_MB = 1024;

/**
 * Gives the text of an Office document. It may be huge, or made by somebody to keep the reader busy: that holds up nothing
 * else, and has an end.
 */
export function convertToMarkdown(document: Uint8Array): Promise<string> {
  const worker = new Worker(converterThread, {
    workerData: document,
    env: {},
    resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB },
  });
  return new Promise<string>((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('It takes too long')), LONGEST_WORK_MS);
    worker.once('message', resolve).once('error', reject);
    worker.once('exit', () => {
      clearTimeout(timer);
      reject(new Error('It cannot be read'));
    });
  }).finally(() => worker.terminate());
}
