import { Refusal } from '@zarvo/service/refusal';
import { refusalOf } from '@zarvo/service/storage-refusal';
import { messageOf } from '@zarvo/values/message-of';
import type { ControlRecords } from './control';
import { fileAt, recordsFile } from './records/file-place';
import { openRecords } from './records/open-records';
import { ABOUT_ACCOUNTS } from './service';
import { readSettings } from './settings';

/** A command waits so long for its turn to write: a running service writes at the same time. */
const BUSY_PATIENCE_MS = 10_000;

/** Carries out `npm run control -- <name> …` on the service's records, whether or not it runs, and prints the answer. */
export async function runCommand<Order>(
  name: string,
  readOrder: (words: string[]) => Order,
  carryOut: (control: ControlRecords, order: Order) => string[] | Promise<string[]>,
): Promise<void> {
  process.umask(0o077);
  try {
    const order = readOrder(process.argv.slice(2).filter(text => text !== name));
    const { dataFolder: folder } = readSettings(process.env);
    if (!fileAt(recordsFile(folder)))
      throw new Refusal(404, `There are no accounts in ${folder}, the folder that ZARVO_CONTROL_DATA names.`);
    const records = openRecords({ folder, busyPatienceMs: BUSY_PATIENCE_MS });
    try {
      console.log((await carryOut({ ...records, now: Date.now }, order)).join('\n'));
    } finally {
      records.pages.close();
      records.database.close();
    }
  } catch (error) {
    const refusal = refusalOf(error, ABOUT_ACCOUNTS);
    console.error(refusal?.message ?? messageOf(error));
    process.exitCode = 1;
  }
}
