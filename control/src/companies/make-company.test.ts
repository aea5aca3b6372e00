/*
 * Checks that books unknown to the service become a company, once through `makeCompany` for an
 * account that exists and once through the command for one that doesn't. The books are made as
 * plain files. In the first test each year holds a sale that names it, so that installing a ledger
 * on a device shows whether the right books went into it.
 */
import { cp, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { makeEmptyBooks } from '@zarvo/engine/new-books';
import { expect, test } from 'vitest';
import { call } from '../../testing/client';
import {
  command,
  install,
  NEW_COMPANY,
  openService,
  openShop,
  readSales,
  registerDevice,
  sell,
  signIn,
  temporaryFolder,
} from '../../testing/shop';
import { makeCompany } from './make-company';

/**
 * The newest comes first here, while the company must list the oldest first.
 */
const YEARS = [
  { fyStart: '2026-04-01', fyEnd: '2027-03-31' },
  { fyStart: '2025-04-01', fyEnd: '2026-03-31' },
];
const RAVI = { name: 'Ravi Stores', legalName: 'Ravi & Sons', place: 'Tenali', gstin: '37ABCDE1234F1Z5' };

test('books whose service is lost become a company of the account that is named, with all their years', async () => {
  const shop = await openShop();
  const folder = await temporaryFolder();
  for (const year of YEARS) {
    const file = join(folder, year.fyStart, 'data.db');
    await mkdir(join(folder, year.fyStart));
    await writeFile(file, makeEmptyBooks({ ...RAVI, ...year }));
    sell(file, `sold in ${year.fyStart}`);
  }
  // Fails the test if a password is asked for, since this account exists already.
  const newPasswordHash = () => Promise.reject(new Error('This account has a password.'));
  const take = (from: string) =>
    makeCompany(shop.control, { email: NEW_COMPANY.email, folder: from, newPasswordHash });
  await expect(take(join(folder, 'none'))).rejects.toThrow('no books');
  const made = await take(folder);
  expect(made).toMatchObject({
    name: 'Ravi Stores',
    years: [{ start: '2025-04-01' }, { start: '2026-04-01' }],
  });

  const { items } = (await call('GET', `${shop.origin}/api/control/stores`, shop.owner)).json;
  const company = items.find(({ trade_name }: { trade_name: string }) => trade_name === 'Ravi Stores');
  expect(company).toMatchObject({ gstin: RAVI.gstin, role: 'owner', authority: { status: 'unassigned' } });
  const storeUrl = `${shop.origin}/api/control/stores/${company.store_id}`;
  for (const { ledger_id: ledger, fy_start, latest_verified_backup_id } of company.ledgers) {
    const device = await registerDevice({ storeUrl, ledger }, shop.owner, 'Counter');
    expect(readSales(await install(device, latest_verified_backup_id))).toEqual([`sold in ${fy_start}`]);
  }

  // Now three books are found with two different starts, 2025-04-01 twice-free and 2026-04-01
  // twice, which is refused before anything is written.
  await cp(join(folder, '2026-04-01'), join(folder, 'a copy'), { recursive: true });
  await expect(take(folder)).rejects.toThrow('same year');
});

test('an account that is lost, too, is made with its company, and with no other one', async () => {
  const service = await openService();
  const folder = await temporaryFolder();
  await writeFile(
    join(folder, 'data.db'),
    makeEmptyBooks({ ...RAVI, fyStart: '2026-04-01', fyEnd: '2027-03-31' }),
  );
  // What is typed answers the command's question for a password, which has to be given twice
  // alike.
  const takeBooks = (...typed: string[]) =>
    command(service, ['take-books', 'ravi@shop.example', folder], typed);
  expect(takeBooks('a new password', 'another password').stderr).toContain('Nothing was changed.');
  expect(takeBooks('a new password', 'a new password').stdout).toContain('Ravi Stores is a company of');
  const owner = await signIn(service.origin, 'ravi@shop.example', 'a new password');
  const { items } = (await call('GET', `${service.origin}/api/control/stores`, owner)).json;
  // An array matches only at the same length, so this also proves that the account has no second
  // company.
  expect(items).toMatchObject([{ trade_name: 'Ravi Stores', role: 'owner' }]);
});
