/*
 * Opens a new receipt whose list of accounts is held back, and checks what the screen does with
 * early keys and whether its first row moves when the accounts come. openEarlyReceipt starts the
 * app with that list waiting until a test calls accounts.resolve(). So each test looks at the
 * waiting screen first, then resolves, then looks again.
 */
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { sampleAccount } from '~/masters/testing/sample-account';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
import { readAt } from '~/testing/read-at';
import { RECEIPT_BOOK } from './testing/receipt-book';

afterEach(closeApp);

const LONGER_THAN_LISTS_TAKE_MS = 15_000;

test('whoever types a receipt long before its accounts come is told that it is gone, and types nothing into its middle', async () => {
  // With shouldAdvanceTime the faked timeouts also run on with real time, so the app still gets
  // going by itself, while the long wait further down is skipped in one step.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const { screen, accounts } = await openEarlyReceipt();
  const party = screen.getByRole('combobox', { name: 'Received from, row 1' });
  await expect.element(party).toBeInTheDocument();
  expect(keysAhead.isHolding).toBe(true);
  await userEvent.keyboard('Laks');
  vi.advanceTimersByTime(LONGER_THAN_LISTS_TAKE_MS);
  const told = screen.getByText("What you typed before this screen had its lists wasn't taken.").first();
  await expect.element(told).toBeVisible();
  accounts.resolve();
  // The rest of the name, both Enters and the amount belong to an entry whose beginning is gone.
  // If they were taken, the party would hold a fragment such as 'hmi', so the field has to stay
  // empty.
  await userEvent.keyboard('hmi{Enter}{Enter}101');
  await expect.element(party).toHaveFocus();
  await expect.element(party).toHaveValue('');
  await userEvent.keyboard('{Pause}{Escape}Lakshmi{Enter}');
  await expect.element(party).toHaveValue('Lakshmi');
  await expect.element(told).not.toBeInTheDocument();
});

test('with larger text the first row of a receipt stays where it is when the balance of its account comes', async () => {
  await readAt(1366, 668, 'larger');
  const { screen, accounts } = await openEarlyReceipt();
  const party = screen.getByRole('combobox', { name: 'Received from, row 1' });
  await expect.element(party).toBeInTheDocument();
  const { top } = party.element().getBoundingClientRect();
  accounts.resolve();
  // Cash can be shown only once the list has come, so the second measurement is taken after the
  // change and not before it.
  await expect.element(screen.getByRole('combobox', { name: 'Receive into account' })).toHaveValue('Cash');
  expect(party.element().getBoundingClientRect().top).toBe(top);
});

/** A receipt that is there before its accounts are. */
async function openEarlyReceipt() {
  const accounts = lateAnswer();
  const { screen } = await openApp('/transactions/accounting/new?type=receipt', {
    answers: [
      answered(listAccounts, async () => {
        await accounts.promise;
        return [
          sampleAccount({ id: 'cash00000000000', display_name: 'Cash', account_type: 'c' }),
          sampleAccount({ id: 'lakshmi00000000', display_name: 'Lakshmi' }),
        ];
      }),
      recorded('accounting_transaction_types', [RECEIPT_BOOK]),
      recorded('document_series', [
        sampleSeries({ id: 's', series: 'R-', accounting_transaction_type: RECEIPT_BOOK.id }),
      ]),
    ],
  });
  return { screen, accounts };
}
