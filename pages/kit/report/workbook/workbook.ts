/*
 * Hands an order to a worker started for it alone and settles with its one answer, a file or a
 * failure; the worker is ended either way.
 */
import type { WorkbookAnswer, WorkbookOrder } from './workbook.worker';

/** Writes a workbook beside the page: a long one takes seconds. */
export function writeWorkbook(order: WorkbookOrder): Promise<Blob> {
  const worker = new Worker(new URL('./workbook.worker.ts', import.meta.url), { type: 'module' });
  return new Promise<Blob>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<WorkbookAnswer>) => {
      if ('workbook' in data) resolve(data.workbook);
      else reject(new Error(data.failure));
    };
    // An error that the worker doesn't answer itself, as when its script can't load, would
    // otherwise leave the promise open.
    worker.onerror = event => reject(new Error(event.message));
    worker.postMessage(order);
  }).finally(() => worker.terminate());
}
