import { parentPort, workerData } from 'node:worker_threads';
import { officeToMarkdown } from './office-to-markdown.ts';

// Runs in a thread of its own, which ends with the document.

parentPort?.postMessage(await officeToMarkdown(Buffer.from(workerData)));
