/*
 * Starts the built service as a process of its own and fills it with companies to measure. One
 * company is made through the service's own calls: signed up, its owner signed in, its counter
 * made the main device. Further ones are copied from it directly in the database files of the data
 * folder, past the service. A copy takes over whatever state the first company has by then, so the
 * counter has to be activated before copying if the copies are to have a main device too.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { row, run, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { call, type Headers } from './client';

// The built service for the benchmarks, with as many companies as they want.

/** The built process lies in the folder above the benchmark's bundle. */
const MAIN = fileURLToPath(new URL('../main.js', import.meta.url));
/**
 * Signing up and signing in both use this, so the two have to agree.
 */
const ACCOUNT = { email: 'bench@shop.example', password: 'a bench password' };

export interface MeasuredYear {
  store: string;
  ledger: string;
}

export async function startService(dataFolder: string) {
  // Port 0 lets the system pick a free one, so the address is known only from what the service
  // prints.
  const service = spawn(process.execPath, [MAIN], {
    env: { ...process.env, ZARVO_CONTROL_DATA: dataFolder, ZARVO_CONTROL_PORT: '0' },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  // The first line printed has to be JSON with the origin. Waiting for it also means that the
  // service has started before it is called.
  const [line] = await once(createInterface(service.stdout), 'line');
  return {
    origin: String(JSON.parse(line).origin),
    // Resolves only when the process has ended, so that its files are no longer in use by it.
    stop: async () => {
      service.kill('SIGTERM');
      await once(service, 'exit');
    },
  };
}

export async function signUpCompany(origin: string): Promise<MeasuredYear> {
  const company = {
    ...ACCOUNT,
    name: 'Bench',
    store: { gstin: '36ABCDE1234F1Z5', trade_name: 'Bench', legal_name: 'Bench', place: 'Warangal' },
    financial_year: { start: '2026-04-01', end: '2027-03-31' },
  };
  const { json } = await call(
    'POST',
    `${origin}/api/control/signup`,
    { 'idempotency-key': 'bench-key' },
    company,
  );
  return { store: json.store_id, ledger: json.ledger_id };
}

export async function signInOwner(origin: string): Promise<Headers> {
  const login = { identity: ACCOUNT.email, password: ACCOUNT.password };
  const { json } = await call('POST', `${origin}/api/collections/users/auth-with-password`, {}, login);
  return { authorization: `Bearer ${json.token}` };
}

/** Makes this computer the main device of the company, and answers the headers of its calls. */
export async function activateCounter(storeUrl: string, ledger: string, owner: Headers): Promise<Headers> {
  const { device_id, device_secret } = (
    await call('POST', `${storeUrl}/devices`, owner, { label: 'Counter' })
  ).json;
  // The owner's sign-in stays in the headers: the device's id and secret come on top of it and
  // don't replace it.
  const headers = { ...owner, 'x-zarvo-device-id': device_id, 'x-zarvo-device-secret': device_secret };
  const seed = (await call('GET', `${storeUrl}/authority`, owner)).json.last_verified_backup_id;
  await call('POST', `${storeUrl}/primary/activate`, headers, { device_id, ack_backups: { [ledger]: seed } });
  return headers;
}

/** Adds a company as a copy of the first one: signing up a hundred times would take half a minute. */
export function copyCompany(
  dataFolder: string,
  { store, ledger }: MeasuredYear,
  copies: number,
): MeasuredYear[] {
  const database = new Database(join(dataFolder, 'control.db'));
  // Copies one row, with some columns changed, by naming the columns that it finds, so a new
  // column needs no change here. The table and the condition go into the SQL as text; only the
  // values are bound.
  const copy = (table: string, where: string, changes: object) => {
    const found = { ...row<object>(database, `SELECT * FROM ${table} WHERE ${where}`), ...changes };
    const names = Object.keys(found);
    run(database, `INSERT INTO ${table} (${names}) VALUES (${names.map(name => `@${name}`)})`, found);
  };
  const backups = values<number>(database, 'SELECT number FROM backups WHERE ledger = ?', ledger);
  const devices = values<string>(database, 'SELECT id FROM devices WHERE store = ?', store);
  try {
    // One transaction for all copies: if one fails, no row of any of them stays. The page files
    // copied on the way are not part of it.
    return database.transaction(() =>
      Array.from({ length: copies }, (_, index) => {
        // The index makes the ids unique: the third copy of store abc is abc-2. Copying a second
        // time into the same folder would repeat these ids.
        const made = { store: `${store}-${index}`, ledger: `${ledger}-${index}` };
        copy('stores', `id = '${store}'`, { id: made.store });
        copy('members', `store = '${store}'`, { store: made.store });
        copyPages(dataFolder, { store, ledger }, made);
        copy('ledgers', `id = '${ledger}'`, { id: made.ledger, store: made.store });
        for (const number of backups) {
          const id = `backup-${number}-${index}`;
          // The number is left null for the database to give out a new one, since the old one
          // belongs to the original.
          copy('backups', `number = ${number}`, { number: null, id, ledger: made.ledger });
        }
        for (const id of devices) {
          copy('devices', `id = '${id}'`, { id: `${id}-${index}`, store: made.store });
          copy('device_sign_ins', `device = '${id}'`, { device: `${id}-${index}` });
          // The copied store still names the original's main device. The condition holds for that
          // one device only, and puts its copy in its place.
          run(
            database,
            'UPDATE stores SET primary_device = @copy WHERE id = @store AND primary_device = @id',
            { id, copy: `${id}-${index}`, store: made.store },
          );
        }
        return made;
      }),
    )();
  } finally {
    // Closed also when a copy fails.
    database.close();
  }
}

function copyPages(dataFolder: string, { store, ledger }: MeasuredYear, made: MeasuredYear): void {
  const file = join(dataFolder, 'pages', `${made.store}.db`);
  // Each store has a page file of its own, named after its id. The rows in the copy still carry
  // the old ledger's id, which the updates below replace.
  copyFileSync(join(dataFolder, 'pages', `${store}.db`), file);
  const pages = new Database(file);
  // SQLite then doesn't wait for the disk. A crash of the computer could spoil the file, but it is
  // only a copy that can be made again.
  pages.pragma('synchronous = OFF');
  for (const table of ['page_lists', 'page_places']) {
    run(pages, `UPDATE ${table} SET ledger = ? WHERE ledger = ?`, made.ledger, ledger);
  }
  pages.close();
}
