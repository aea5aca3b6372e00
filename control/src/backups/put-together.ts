import { once } from 'node:events';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { SqliteError } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { Control, ControlRecords } from '../control';
import type { PutTogether, PutTogetherNews } from '../pages-worker.mjs';
import { pagesMissing } from '../records/page-files';
import { inScratchFolder } from '../scratch';
import { PAGES_WORKER } from '../worker-files';
import { losePages } from './pages';

/** Writes the file that a page list describes and answers its SHA-256; an empty text where pages of it are lost. */
export async function putTogether(
  control: ControlRecords,
  store: string,
  pageList: Uint8Array,
  file: string,
  written?: (bytes: number) => void,
): Promise<string> {
  const whole = await writeFile(control, store, { pageList, file }, written);
  return whole?.sha256 ?? '';
}

/** Refuses a backup that isn't the file it is said to be, or no database. */
export async function requireWhole(
  control: Control,
  store: string,
  { pageList, sha256 }: { pageList: Uint8Array; sha256: string },
): Promise<void> {
  const whole = await inScratchFolder(control, folder =>
    writeFile(control, store, { pageList, file: join(folder, 'data.db') }),
  );
  if (!whole) throw pagesMissing();
  if (whole.sha256 !== sha256) throw new Refusal(409, 'The backup was damaged on its way. Back up again.');
  if (!whole.isDatabase) throw new Refusal(409, 'The backup is damaged. Back up again.');
}

/**
 * Has a thread of its own write the file and read each page against its digest. Of pages that are lost, the device is
 * asked again.
 */
async function writeFile(
  control: ControlRecords,
  store: string,
  task: Omit<PutTogether, 'pages'>,
  written: (bytes: number) => void = () => undefined,
): Promise<{ sha256: string; isDatabase: boolean } | null> {
  const workerData: PutTogether = { ...task, pages: control.pages.use(store, pages => pages.name) };
  const worker = new Worker(PAGES_WORKER, { workerData });
  const news: Exclude<PutTogetherNews, { kind: 'written' }>[] = [];
  worker.on('message', (told: PutTogetherNews) => {
    if (told.kind === 'written') written(told.bytes);
    else news.push(told);
  });
  await once(worker, 'exit');
  const [end] = news;
  switch (end?.kind) {
    case 'whole':
      return end;
    case 'lost':
      losePages(control, store, end.digests);
      return null;
    case 'failed':
      // The file of pages may be damaged itself.
      return control.pages.use(store, () => {
        throw new SqliteError(end.message, end.code);
      });
    default:
      throw new Error('The thread that puts backups together has ended too early.');
  }
}
