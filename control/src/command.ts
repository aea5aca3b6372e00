import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { Refusal } from '@zarvo/service/refusal';
import { refusalOf } from '@zarvo/service/storage-refusal';
import { messageOf } from '@zarvo/values/message-of';
import type { ControlRecords } from './control';
import { openControlDatabase } from './schema';
import { ABOUT_ACCOUNTS } from './service';
import { readSettings } from './settings';

/** A running service writes at the same time. */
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
    const file = join(readSettings(process.env).dataFolder, 'control.db');
    if (!existsSync(file))
      throw new Refusal(404, 'There are no accounts in the folder of ZARVO_CONTROL_DATA.');
    const control = { database: openControlDatabase(file, BUSY_PATIENCE_MS), now: Date.now };
    try {
      console.log((await carryOut(control, order)).join('\n'));
    } finally {
      control.database.close();
    }
  } catch (error) {
    const refusal = refusalOf(error, ABOUT_ACCOUNTS);
    console.error(refusal?.message ?? messageOf(error));
    process.exitCode = 1;
  }
}
