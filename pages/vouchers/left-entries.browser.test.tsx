/*
 * Drives the voucher entry screens in a browser with prepared answers, and checks where the
 * cursor, the rows, the date and the cash account are after a user leaves, saves or comes back.
 * openReceipts starts the app and hands out the draft store, a field finder and the vouchers
 * posted so far. Tests put drafts into that store, or pass saved vouchers, before they go to the
 * address that reads them. The working date is shared by the whole page, so it is reset after each
 * test.
 */
import { emptyJournalEntry, emptyVoucher } from '@zarvo/bill-model/voucher';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import {
  type AccountingVoucher,
  createAccountingVoucher,
  getAccountingVoucher,
  type SavedJournalEntry,
  updateAccountingVoucher,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { Refusal } from '@zarvo/service/refusal';
import { addDays } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { sampleAccount } from '~/masters/testing/sample-account';
import { setWorkingDate, workingDate } from '~/runtime/working-date';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { DraftBooks } from '~/testing/draft-books';
import { keysArrive } from '~/testing/keys-arrive';
import { closeApp, openApp } from '~/testing/open-app';
import { RECEIPT_BOOK } from './testing/receipt-book';

afterEach(() => {
  // A working date that one test has moved would otherwise still hold in the next. The result of
  // closeApp is returned so that the runner can wait for it.
  setWorkingDate(null);
  return closeApp();
});

const NEW_RECEIPT = '/transactions/accounting/new?type=receipt';

/**
 * Ids are filled up with zeros to 15 characters: 'Rama' becomes 'Rama00000000000'. The rows of
 * saved vouchers and the long draft below spell their accounts the same way, which is how they
 * match this list.
 */
const account = (id: string, name: string, type = '') =>
  sampleAccount({ id: id.padEnd(15, '0'), display_name: name, account_type: type });

async function openReceipts(
  cashAccounts: readonly string[] = ['Cash'],
  address = NEW_RECEIPT,
  saved: readonly AccountingVoucher[] = [],
) {
  // The space goes out of the id but stays in the name: 'Petty Cash' gets the id
  // 'PettyCash000000'. Type 'c' sets the cash accounts apart from the parties, which have an empty
  // type.
  const accounts = [
    ...cashAccounts.map(name => account(name.replace(' ', ''), name, 'c')),
    ...['Lakshmi', 'Srinivas', 'Teja', 'Rama'].map(name => account(name, name)),
  ];
  const drafts = new DraftBooks();
  const app = await openApp(address, {
    answers: [
      ...drafts.answers,
      answered(listAccounts, accounts),
      recorded('accounting_transaction_types', [RECEIPT_BOOK]),
      recorded('document_series', [
        sampleSeries({ id: 's', series: 'R-', accounting_transaction_type: RECEIPT_BOOK.id }),
      ]),
      answered(createAccountingVoucher, { data: ['v1'] }),
      answered(updateAccountingVoucher, undefined),
      answered(listIssuedCheques, { data: [] }),
      answered(
        getAccountingVoucher,
        ({ parameters }) => saved.find(({ id }) => id === parameters.id) ?? new Refusal(404, 'Gone'),
      ),
    ],
  });
  // Without exact a label also matches as part of a longer one: 'Received from, row 6' would find
  // row 61 as well.
  const field = (label: string) => app.screen.getByLabelText(label, { exact: true });
  // Reads the sent calls anew each time, so that a test can poll it while a save is on its way.
  const posted = () => app.sent(createAccountingVoucher);
  return { ...app, drafts, field, posted };
}

test('who comes back to half typed receipts goes on where he was, and from another start on the blank row', async () => {
  const { router, drafts, field, path } = await openReceipts();
  await expect.element(field('Received from, row 1')).toHaveFocus();
  // The first Enter takes the party, the second passes over the narration, and the third ends the
  // row after its amount.
  await userEvent.keyboard('Lakshmi{Enter}{Enter}101{Enter}');
  await expect.element(field('Received from, row 2')).toHaveFocus();
  await userEvent.keyboard('Srinivas{Enter}{Enter}102{Enter}');
  await expect.element(field('Received from, row 3')).toHaveFocus();
  // From here the address names the draft, so Back returns to an entry that Drafts already knows.
  // The next test leaves before that.
  await expect.poll(path).toContain('draft=');
  await userEvent.keyboard('Teja{Enter}');
  await expect.element(field('Narration, row 3')).toHaveFocus();
  await router.navigate({ href: '/transactions/accounting' });
  await expect.element(field('Narration, row 3')).not.toBeInTheDocument();
  router.history.back();
  await expect.element(field('Narration, row 3')).toHaveFocus();

  // The copy has the same rows under an id that was never open here, so there is no place to go
  // back to. The cursor then starts on the blank row after the three filled ones, which is row 4.
  const [draft] = drafts.drafts.values();
  drafts.add('othertab0000001', { ...draft, id: 'othertab0000001' });
  await router.navigate({ href: `${NEW_RECEIPT}&draft=othertab0000001` });
  await expect.element(field('Received from, row 4')).toHaveFocus();
  await expect.element(field('Received from, row 1')).toHaveValue('Lakshmi');
});

test('so does who looks at another screen before the entry is in Drafts', async () => {
  const { router, field } = await openReceipts();
  await expect.element(field('Received from, row 1')).toHaveFocus();
  // Alt+0 follows the Enter at once, without waiting for a draft in the address. The place has to
  // be remembered even so.
  await userEvent.keyboard('Lakshmi{Enter}{Alt>}0{/Alt}');
  await expect.element(field('Narration, row 1')).not.toBeInTheDocument();
  router.history.back();
  await expect.element(field('Narration, row 1')).toHaveFocus();
});

test('who saves, leaves and is back before the other screen has come finds the next entry', async () => {
  const { router, field, screen } = await openReceipts();
  const otherScreen = lateAnswer();
  onTestFinished(() => otherScreen.resolve());
  // The other screen can't come until its loader resolves, so the router stays on its way there.
  // That keeps open the short time in which the user turns back.
  router.routesByPath['/transactions/accounting'].options.loader = () => otherScreen.promise;
  await expect.element(field('Received from, row 1')).toHaveFocus();
  await userEvent.keyboard('Lakshmi{Enter}{Enter}101{F3}');
  // Not awaited, because the navigation can't finish before the loader does, and that is released
  // only at the end of the test.
  void router.navigate({ href: '/transactions/accounting' });
  await expect.element(screen.getByText('1 receipt saved')).toBeVisible();
  await nextFrameDrawn();
  await nextFrameDrawn();
  // latestLocation is already the place the router is heading for, although that screen hasn't
  // come. This makes sure that the next navigation really interrupts one.
  expect(router.latestLocation.pathname).toBe('/transactions/accounting');
  void router.navigate({ href: NEW_RECEIPT });
  await expect.element(field('Received from, row 1')).toHaveValue('');
  await expect.element(field('Received from, row 1')).toHaveFocus();
});

test('a long entry goes on where it was left, also out of sight', async () => {
  // Starts away from the entry screen, so that the long draft is in the store before its address
  // is opened.
  const { router, drafts, field } = await openReceipts(['Cash'], '/transactions');
  const rows = Array.from({ length: 60 }, (_, place) => ({
    key: `row-${place + 1}`,
    entry: { ...emptyJournalEntry(), account: 'Rama00000000000', name: 'Rama', credit: place + 1 },
  }));
  const voucher = { ...emptyVoucher(workingDate()), transaction_type: 'CR' };
  drafts.add('long00000000001', { kind: 'receipt', value: { voucher, rows } });
  await router.navigate({ href: `${NEW_RECEIPT}&draft=long00000000001` });
  await expect.element(field('Received from, row 61')).toHaveFocus();
  await keysArrive();
  // The cursor starts on the blank row 61, after 60 filled ones, and 25 steps up lead to row 36. A
  // single lost key would end on another row.
  await userEvent.keyboard('{ArrowUp}'.repeat(25));
  await expect.element(field('Received from, row 36')).toHaveFocus();
  await router.navigate({ href: '/transactions' });
  await expect.element(field('Received from, row 36')).not.toBeInTheDocument();
  router.history.back();
  await expect.element(field('Received from, row 36')).toHaveFocus();
});

test('only a date that was typed is carried from save to save, until the entry is held', async () => {
  const { field, posted, screen } = await openReceipts();
  const today = workingDate();
  const day = (days: number) => formatDate(addDays(today, days));
  const party = field('Received from, row 1');
  // Types one receipt from the empty first row and saves it. The second argument is the number of
  // posts since the start of the test, not of this call, so it has to go up by one with each
  // receipt.
  const receipt = async (keys: string, saves: number) => {
    await expect.element(party).toHaveFocus();
    await expect.element(party).toHaveValue('');
    await userEvent.keyboard(`${keys}{F3}`);
    await expect.poll(() => posted().length).toBe(saves);
    await keysArrive();
  };
  await expect.element(party).toHaveFocus();
  // Yesterday is typed by hand here. That is what makes the date stay for the receipts after it.
  await userEvent.fill(field('Date'), day(-1));
  await expect.element(field('Date')).toHaveAccessibleDescription(`Today is ${day(0)}.`);
  await userEvent.click(party);
  await receipt('Rama{Enter}{Enter}10', 1);
  await receipt('Teja{Enter}{Enter}20', 2);
  await expect.element(party).toHaveValue('');
  await expect.element(field('Date')).toHaveValue(day(-1));
  // F7 holds the entry without posting it, so the count of saves stays at 2. The typed date goes
  // with the held entry, and the next one is of today again.
  await userEvent.keyboard('Lakshmi{Enter}{F7}');
  await expect.element(screen.getByText('Held in Drafts: Lakshmi.', { exact: false })).toBeVisible();
  await expect.element(field('Date')).toHaveValue(day(0));

  // Another one from the menu is of today, too.
  await keysArrive();
  await userEvent.fill(field('Date'), day(-1));
  await userEvent.click(party);
  await receipt('Teja{Enter}{Enter}25', 3);
  await expect.element(field('Date')).toHaveValue(day(-1));
  await userEvent.keyboard('{Alt>}1{/Alt}');
  await expect.element(screen.getByRole('menu').first()).toBeVisible();
  await userEvent.keyboard('bn');
  await expect.element(field('Date')).toHaveValue(day(0));
  await expect.element(party).toHaveFocus();

  // Set back for a forgotten receipt, and on again: nobody has typed that date.
  await keysArrive();
  // Now the working date itself moves, and the untouched field follows it both ways. Had the date
  // of the saved receipt been carried on as if typed, the field would still be two days back after
  // the reset.
  setWorkingDate(addDays(today, -2));
  await expect.element(field('Date')).toHaveValue(day(-2));
  await receipt('Rama{Enter}{Enter}30', 4);
  setWorkingDate(null);
  await expect.element(field('Date')).toHaveValue(day(0));
  await receipt('Rama{Enter}{Enter}40', 5);
  await expect.element(field('Date')).toHaveValue(day(0));
  // Two receipts with the typed date, one with it typed again after the hold, one on the moved
  // working date and one of today. The held entry and the one begun from the menu add no post of
  // their own.
  expect(posted().map(({ body }) => body.transaction_date)).toEqual(
    [-1, -1, -1, -2, 0].map(days => addDays(today, days)),
  );
});

const entry = { subaccount: '', subaccount_name: '', category_id: '', company_name: '', narration: '' };
const row = (name: string, debit: number, credit: number) => ({
  ...{ ...entry, id: name, account: name.padEnd(15, '0'), account_name: name, debit, credit },
});
/**
 * A voucher as the books would return it. The rows decide what the edit screen shows, so their
 * debits and credits should balance, as 10 against 10 does in the tests below.
 */
const saved = (voucher_type: 'CR' | 'JV', entries: SavedJournalEntry[]): AccountingVoucher => ({
  ...{
    id: `saved${voucher_type}00000000`,
    voucher_type,
    voucher_number: 'R-1',
    series: 'R-',
    series_number: 1,
  },
  ...{ voucher_date: workingDate(), mode: voucher_type === 'JV' ? 'JV' : 'Cash', narration: '' },
  ...{ adjustment_type: '', external_reference: '', external_reference_date: '', note_description: '' },
  ...{ cheque_number: '', cheque_date: '', document_series: 's', entries },
});

test('a correction begins at the party of a receipt, and on the blank row of a journal', async () => {
  // The Cash side of the receipt is its account and gets no row in the list, so Rama stands in row
  // 1. The journal shows both sides, Teja and Rama, and its blank row is therefore row 3.
  const receipt = saved('CR', [row('Cash', 10, 0), row('Rama', 0, 10)]);
  const journal = saved('JV', [row('Teja', 10, 0), row('Rama', 0, 10)]);
  const { router, field } = await openReceipts(['Cash'], '/transactions', [receipt, journal]);
  await router.navigate({ href: `/transactions/accounting/vouchers/${receipt.id}/edit` });
  await expect.element(field('Received from, row 1')).toHaveValue('Rama');
  await expect.element(field('Received from, row 1')).toHaveFocus();
  await router.navigate({ href: `/transactions/accounting/vouchers/${journal.id}/edit` });
  await expect.element(field('Account, row 1')).toHaveValue('Teja');
  await expect.element(field('Account, row 3')).toHaveFocus();
});

test('one step back from a corrected receipt leads to where it was opened from', async () => {
  const receipt = saved('CR', [row('Cash', 10, 0), row('Rama', 0, 10)]);
  const { router, sent, field, path, screen } = await openReceipts(['Cash'], '/transactions', [receipt]);
  const address = `/transactions/accounting/vouchers/${receipt.id}`;
  await router.navigate({ href: address });
  await expect.element(screen.getByRole('heading', { name: 'Receipt R-1', exact: true })).toHaveFocus();
  await userEvent.keyboard('{F4}');
  await expect.element(field('Received from, row 1')).toHaveFocus();
  await userEvent.fill(field('Received, row 1'), '20');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('heading', { name: 'Receipt R-1', exact: true })).toHaveFocus();
  // Exactly one update of this voucher was sent: the save neither ran twice nor made a new one.
  expect(sent(updateAccountingVoucher).map(({ parameters }) => parameters.id)).toEqual([receipt.id]);
  expect(path()).toBe(address);
  // The way was from /transactions to the voucher, to its edit screen and back to the voucher. If
  // the save had added the voucher as a further step, Back would lead into the finished edit.
  router.history.back();
  await expect.poll(path).toBe('/transactions');
});

test('F4 asks before it takes over a change that somebody else is typing', async () => {
  const receipt = saved('CR', [row('Cash', 10, 0), row('Rama', 0, 10)]);
  const { router, drafts, path, screen } = await openReceipts(['Cash'], '/transactions', [receipt]);
  const address = `/transactions/accounting/vouchers/${receipt.id}`;
  const opener = { path: `${address}/edit`, search: {} };
  // Local time without a zone. The offset is UTC minus local time in minutes, so at five and a
  // half hours ahead it is -330, and subtracting it moves 10:00 to 15:30. The first 19 characters
  // end at the seconds and leave out the milliseconds and the Z.
  const updated = new Date(Date.now() - new Date().getTimezoneOffset() * 60_000).toISOString().slice(0, 19);
  const typist = { name: 'Ravi', device: 'Office', device_id: 'd1' };
  // The draft belongs to the saved receipt through document_id and names a typist at another
  // device, which is what F4 has to ask about.
  drafts.add('change000000001', { document_id: receipt.id, opener, updated, typist });
  await router.navigate({ href: address });
  const title = screen.getByRole('heading', { name: 'Receipt R-1', exact: true });
  await expect.element(title).toHaveFocus();

  await userEvent.keyboard('{F4}');
  const question = screen.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('Ravi on Office is typing this entry.');
  // Enter alone must not take the entry away from Ravi: the question closes and the address stays.
  // Only the button opens it, and then with his draft instead of a new one.
  await userEvent.keyboard('{Enter}');
  await expect.element(title).toHaveFocus();
  expect(path()).toBe(address);
  await userEvent.keyboard('{F4}');
  await userEvent.click(question.getByRole('button', { name: 'Open here' }));
  await expect.poll(path).toBe(`${address}/edit?draft=change000000001`);
});

test('with two cash accounts a new receipt begins at their field, and the next one keeps the choice until the menu', async () => {
  const { field, posted, screen } = await openReceipts(['Cash', 'Petty Cash']);
  // With a single cash account the cursor starts at the party. Here there is a choice to make, so
  // the account field comes first and is empty.
  await expect.element(field('Receive into account')).toHaveFocus();
  await userEvent.keyboard('Petty{Enter}');
  await expect.element(field('Received from, row 1')).toHaveFocus();
  await userEvent.keyboard('Rama{Enter}{Enter}10{F3}');
  await expect.poll(posted).toMatchObject([{ body: { cash_bank_account: 'PettyCash000000' } }]);
  await expect.element(field('Received from, row 1')).toHaveValue('');
  await expect.element(field('Received from, row 1')).toHaveFocus();
  await expect.element(field('Receive into account')).toHaveValue('Petty Cash');
  await keysArrive();
  await userEvent.keyboard('{Alt>}1{/Alt}');
  await expect.element(screen.getByRole('menu').first()).toBeVisible();
  // Begun from the menu, the receipt forgets the chosen account, while the one that followed the
  // save above still had it.
  await userEvent.keyboard('bn');
  await expect.element(field('Receive into account')).toHaveValue('');
  await expect.element(field('Receive into account')).toHaveFocus();
});
