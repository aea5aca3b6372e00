/*
 * Sets up control services for tests, with companies, devices and year books to act on. One
 * sign-up is done in a template folder; openShop copies that folder and starts a service of its
 * own on the copy, so shops don't see each other's changes. From a shop, registerDevice gives the
 * headers and the folder that install needs, and install answers the file that sell and readSales
 * open. Temporary folders and running services are undone by hooks of the current test, so helpers
 * that make them must be called inside one.
 */
import { spawnSync } from 'node:child_process';
import { cp, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { run, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { afterAll, onTestFinished } from 'vitest';
import { type ControlServiceOptions, startControlService } from '../src/service';
import { call, type Device, fetchBackup } from './client';

export const PASSWORD = 'correct horse battery';
/**
 * Lies inside the financial year of NEW_COMPANY, two days after its start.
 */
export const APRIL = Date.parse('2026-04-03T10:00:00.000Z');

export const NEW_COMPANY = {
  email: 'Asha@shop.example',
  password: PASSWORD,
  name: 'Asha',
  store: {
    gstin: '36abcde1234f1z5',
    trade_name: 'Asha Seeds',
    legal_name: 'Asha Seeds LLP',
    place: 'Warangal',
  },
  financial_year: { start: '2026-04-01', end: '2027-03-31' },
};

export interface ShopDevice extends Device {
  id: string;
  folder: string;
}

export type Shop = Awaited<ReturnType<typeof openShop>>;

export async function temporaryFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-control-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}

/** A running service whose clock stands still until a test moves it. */
export async function openService(options: Partial<ControlServiceOptions> = {}) {
  const clock = { now: APRIL };
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    // Read anew at each call, so a test moves the service's time by assigning clock.now on the
    // returned object.
    now: () => clock.now,
    ...options,
  });
  // Vitest runs these hooks in reverse order, so the service closes before the folder it writes to
  // is removed.
  onTestFinished(() => service.close());
  return { clock, ...service };
}

export async function signIn(
  origin: string,
  email = NEW_COMPANY.email,
  password = PASSWORD,
): Promise<Record<string, string>> {
  const answer = await call(
    'POST',
    `${origin}/api/collections/users/auth-with-password`,
    {},
    { identity: email, password },
  );
  return { authorization: `Bearer ${answer.json.token}` };
}

/** Opens a service with one signed-in company: a copy of one that has signed up, since that takes its time. */
export async function openShop(options: Partial<ControlServiceOptions> = {}) {
  // Keeps the promise, not its result: shops opened at the same time wait for one sign-up instead
  // of each starting their own.
  template ??= makeTemplate();
  const { dataFolder: made, company } = await template;
  const dataFolder = await temporaryFolder();
  await cp(made, dataFolder, { recursive: true });
  const service = await openService({ dataFolder, ...options });
  // The address is built again because the copy runs at another origin than the template did; the
  // ids and the owner's headers carry over.
  return { ...service, ...company, storeUrl: storeUrl(service.origin, company.store) };
}

let template: ReturnType<typeof makeTemplate> | undefined;

afterAll(async () => {
  if (template) await rm((await template).dataFolder, { recursive: true, force: true });
});

async function makeTemplate() {
  // Not temporaryFolder, whose hook would remove the template at the end of the first test that
  // uses it.
  const dataFolder = await mkdtemp(join(tmpdir(), 'zarvo-control-'));
  const service = await startControlService({ dataFolder, now: () => APRIL });
  const { store, ledger, owner } = await signUp(service.origin);
  // Closed before anybody copies the folder, so that no database is copied while it is being
  // written.
  await service.close();
  return { dataFolder, company: { store, ledger, owner } };
}

export async function signUp(
  origin: string,
  changes: Partial<typeof NEW_COMPANY> = {},
  key = 'first-sign-up',
) {
  // The merge is shallow: a changed store or financial_year replaces the whole object, so pass it
  // complete.
  const company = { ...NEW_COMPANY, ...changes };
  const answer = await call('POST', `${origin}/api/control/signup`, { 'idempotency-key': key }, company);
  const { store_id: store, ledger_id: ledger } = answer.json;
  return {
    answer,
    storeUrl: storeUrl(origin, store),
    store: String(store),
    ledger: String(ledger),
    owner: await signIn(origin, company.email),
  };
}

function storeUrl(origin: string, store: string): string {
  return `${origin}/api/control/stores/${store}`;
}

/** Registers a computer of the shop; its calls carry the account and the device. */
export async function registerDevice(
  { storeUrl, ledger }: { storeUrl: string; ledger: string },
  account: Record<string, string>,
  label: string,
): Promise<ShopDevice> {
  const { json } = await call('POST', `${storeUrl}/devices`, account, { label });
  // As on a real computer: an engine looks beside its year for others of the company, which must not be other tests'.
  const folder = join(await temporaryFolder(), 'company', 'year');
  // Only the outermost folder exists so far; install writes into the innermost.
  await mkdir(folder, { recursive: true });
  return {
    id: json.device_id,
    storeUrl,
    ledger,
    headers: {
      ...account,
      'x-zarvo-device-id': json.device_id,
      'x-zarvo-device-secret': json.device_secret,
    },
    folder,
  };
}

/** Runs a command of the service's operator beside the service. */
export function command(
  { control }: Pick<Shop, 'control'>,
  [name, ...words]: [name: string, ...words: string[]],
  typed: string[] = [],
) {
  // Points to the built command in dist at the root, so a build must have run before the tests.
  const script = fileURLToPath(new URL(`../../dist/control/${name}.js`, import.meta.url));
  // Blocks this process until the command ends. The service runs in the same process and can't
  // answer meanwhile, so a command that waited for its answer would hang.
  return spawnSync(process.execPath, [script, name, ...words], {
    encoding: 'utf8',
    input: typed.map(line => `${line}\n`).join(''),
    env: { ...process.env, ZARVO_CONTROL_DATA: dirname(control.database.name) },
  });
}

/** Puts a backup's books into the device's folder and answers the file. */
export async function install(device: ShopDevice, backup: string): Promise<string> {
  const file = join(device.folder, 'data.db');
  await writeFile(file, await fetchBackup(device, backup));
  return file;
}

/** Writes something into a year's books, the way a bill would. */
export function sell(file: string, what: string): void {
  const database = new Database(file);
  database.exec('CREATE TABLE IF NOT EXISTS trial_sales (what TEXT)');
  run(database, 'INSERT INTO trial_sales VALUES (?)', what);
  database.close();
}

/**
 * Needs books that sell has written to, or a copy of such: without the table the query throws.
 */
export function readSales(file: string): unknown[] {
  const database = new Database(file, { readonly: true });
  const sales = values(database, 'SELECT what FROM trial_sales');
  database.close();
  return sales;
}
