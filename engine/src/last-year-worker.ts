import { parentPort, workerData } from 'node:worker_threads';
import { lookAtLastYear } from './next-year/late-entries';

// Closing a year takes a while for a large shop, and nobody's save or report waits for it.
parentPort?.postMessage(lookAtLastYear(workerData));
