/*
 * Signs two accounts in by turns on one computer that opens the books of three companies, and
 * checks which of them `company-books` offers. `asha` has `shop` and `branch`, `ravi` has `clerk`.
 * `signIn` changes the session's token and then the account in `companies`, while `open` registers
 * the computer before it opens a ledger, so signing in has to come first.
 */
import { expect, onTestFinished, test } from 'vitest';
import { call } from '../control/testing/client';
import { openService, signUp } from '../control/testing/shop';
import { OwnCompaniesFile } from '../desktop/src/account/own-companies';
import { closeComputer, openComputer } from '../desktop/testing/computer';

test('on a computer with the books of two accounts, neither finds those of the other', async () => {
  const { origin } = await openService({ now: Date.now });
  const shop = await signUp(origin);
  const branch = await signUp(origin, {}, 'second-sign-up');
  // An email of its own makes this another account; the token from `shop` also opens `branch`.
  const clerk = await signUp(origin, { email: 'ravi@other.example' }, 'third-sign-up');

  const tokenOf = ({ owner }: typeof shop) => owner.authorization?.replace('Bearer ', '') ?? '';
  const computer = await openComputer({ controlUrl: origin, token: '' });
  onTestFinished(() => closeComputer(computer));
  const companies = new OwnCompaniesFile(computer.host);
  const signIn = async (account: string, company: typeof shop) => {
    await computer.sessions.setSession({ token: tokenOf(company) });
    await companies.begin(account);
  };
  const open = async ({ store: storeId, ledger: ledgerId }: typeof shop) => {
    await computer.call('registerDevice', { storeId, label: 'Counter' });
    return computer.sessions.openLedger('tab', { storeId, ledgerId, mode: 'local' });
  };
  const offered = async () => {
    // The part of the path before the first slash is the store's id. Sorting makes the order of
    // the answer irrelevant.
    const { data } = await computer.request('GET', 'zarvo/company-books');
    return data.map(({ path }: { path: string }) => path.split('/')[0]).sort();
  };

  await signIn('asha', shop);
  await open(branch);
  await open(shop);
  await companies.refresh();
  expect(await offered()).toEqual([shop.store, branch.store].sort());

  // Another account, before the service has said what it owns, and after.
  await signIn('ravi', clerk);
  await open(clerk);
  expect(await offered()).toEqual([clerk.store]);
  await companies.refresh();
  expect(await offered()).toEqual([clerk.store]);

  // Taken away from a company, the computer keeps its books, and no others lead to them.
  await signIn('asha', shop);
  await open(shop);
  // The removal needs the id this computer was registered under for that store.
  const device = await computer.host.getDevice(branch.store);
  const removal = `${branch.storeUrl}/devices/${device?.id}/remove`;
  expect((await call('POST', removal, branch.owner)).status).toBe(204);
  // The removal went straight to the service, so the computer asks it again before the list is
  // read.
  await companies.refresh();
  expect(await offered()).toEqual([shop.store]);
});
