/*
 * Checks the wallet on the account page and on the usage page, for its owner and for someone else.
 * Both pages run against the scripted shop, one after the other, with the same entries at the
 * service; only the wallet's answer differs between the tests.
 */
import type { Wallet } from '@zarvo/native-contract/control/wallet';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { setActiveSession } from '~/runtime/session/active-session';
import { Screen as Account } from './account/screen';
import { storeOf } from './testing/sample-stores';
import { forgetShop, scriptShop, showInPage } from './testing/scripted-shop';
import { Screen as WalletUsage } from './wallet-usage/screen';

afterEach(forgetShop);

/**
 * The amounts are paise and fit together: 124000 paid in, less 550 for the bill, leaves 123450, or
 * ₹1,234.50.
 */
const MINE: Wallet = { balance: 123450, mine: true, owner_email: 'lakshmi@example.in', owner_name: '' };
/**
 * One entry names no company and the other names one that is not in the list, so neither finds a
 * trade name.
 */
const ENTRIES = [
  {
    id: '2',
    at: '2026-05-01 00:05:00',
    store: '',
    request: 'Bill read',
    amount: 550,
    credit: false,
    balance: 123450,
  },
  {
    id: '1',
    at: '2026-04-30 09:00:00',
    store: 'ELSEWHERE',
    request: 'Paid in',
    amount: 124000,
    credit: true,
    balance: 124000,
  },
];

/**
 * The page takes the company from the active session, so its id has to be the one in the scripted
 * paths.
 */
function openShop(wallet: Wallet) {
  const store = storeOf();
  const { shop } = scriptShop({ stores: [store] });
  const path = `GET /api/control/stores/${store.store_id}/wallet`;
  shop.service[path] = () => ({ body: wallet });
  shop.service[`${path}/usage`] = () => ({ body: { items: ENTRIES } });
  shop.service['GET /api/zarvo/print-settings'] = () => ({ body: { reports: '', fonts: [] } });
  setActiveSession({
    apiBaseUrl: 'http://127.0.0.1:4100',
    headers: {},
    mode: 'managed_primary',
    storeId: store.store_id,
    ledgerId: store.ledgers[0]?.ledger_id ?? '',
  });
}

test('the owner sees the balance, and by F4 what it was paid for, in Indian time', async () => {
  openShop(MINE);
  const { router, screen } = await showInPage(<Account />);
  await expect.element(screen.getByText('₹1,234.50')).toBeVisible();
  await userEvent.keyboard('{F4}');
  await expect.poll(() => router.state.location.pathname).toBe('/settings/wallet-usage');
  // The router here has no second page, so the pathname alone proves the navigation. The usage
  // page is then rendered by itself, once the first is gone.
  await screen.unmount();

  const usage = await showInPage(<WalletUsage />);
  const row = (text: string) => usage.screen.getByRole('row').filter({ hasText: text });
  // The row's text has no gaps: time, empty company, request, charge, blank Added, balance. Were
  // the entry's time taken for UTC, 05:35 would stand here.
  await expect.element(row('Bill read')).toHaveTextContent('01-05-2026 00:05Bill read₹5.50₹1,234.50');
  // The unknown company appears as it was sent, and the first ₹1,240.00 is the amount added, the
  // second the balance.
  await expect.element(row('Paid in')).toHaveTextContent('ELSEWHEREPaid in₹1,240.00₹1,240.00');
  await expect.element(usage.screen.getByText('2 entries').first()).toBeVisible();
});

test('nobody else sees more than who pays', async () => {
  // The usage is still scripted to answer, so it is the page itself that must hold back the
  // entries.
  openShop({ ...MINE, mine: false, owner_email: 'ravi@example.in', owner_name: 'Ravi' });
  const account = await showInPage(<Account />);
  await expect.element(account.screen.getByText('paid by Ravi (ravi@example.in)')).toBeVisible();
  await account.screen.unmount();
  const { screen } = await showInPage(<WalletUsage />);
  await expect
    .element(screen.getByText("Only the wallet's owner, ravi@example.in, sees its usage."))
    .toBeVisible();
});
