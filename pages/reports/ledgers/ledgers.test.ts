/*
 * Follows ledgers from the engine's answer to the rows on the screen, the columns and totals on
 * paper, and the room that the columns take. Accounts made by hand go through buildLedgerView to
 * check searching and printing, and raw answers go through readMultiLedger to check how entries
 * are shared out and named. The tests of widths need no postings at all, only the column tables.
 */
import { expect, test } from 'vitest';
import { leastWidthRem } from '~/kit/grid/column-tracks';
import { type ColumnTable, gridColumns } from '~/kit/report/list-columns';
import { printedReports } from '~/kit/report/list-prints';
import { isGroupRow, type ListLine } from '~/kit/report/report-view';
import { CONFIRMATION_COLUMNS } from './account-confirmation/columns';
import { readMultiLedger } from './ledger-answers';
import { ledgerColumns } from './ledger-columns';
import { ledgerPaper, ledgerTotals } from './ledger-paper';
import { buildLedgerView, type LedgerAccount, type LedgerRow } from './ledger-view';

/**
 * Makes an account from signed amounts, debits above zero and credits below. Dates hold for up to
 * nine amounts, as the day has one digit to fill. The first posting has no narration, so a search
 * for "urea" passes it by.
 */
function account(id: string, opening: number, amounts: readonly number[]): LedgerAccount {
  // Runs along while the postings are made, and is the closing once they are done: -100 + 1234.5 =
  // 1134.5, then - 34.5 = 1100.
  let balance = opening;
  const postings = amounts.map((amount, place): LedgerRow => {
    balance += amount;
    return {
      kind: 'line',
      id: `${id}${place}`,
      account: id,
      date: `2025-04-0${place + 1}`,
      type: 'SIN',
      ref: `S-${place + 1}`,
      particulars: 'Sales',
      narration: place ? `urea ${place}` : '',
      debit: Math.max(0, amount),
      credit: Math.max(0, -amount),
      balance,
    };
  });
  return { id, name: id, opening, postings, closing: balance };
}

/**
 * Puts each row into one string: a heading with its count and closing, any other row with its
 * debit, credit and balance.
 */
const told = ({ rows }: ReturnType<typeof buildLedgerView>) =>
  rows.map(row =>
    isGroupRow(row)
      ? `${row.label} (${row.count}) ${row.figures.balance}`
      : `${row.narration || row.ref} ${row.debit} ${row.credit} ${row.balance}`,
  );

const ravi = account('ravi', -100, [1234.5, -34.5]);
/**
 * "gone" has neither an opening nor postings and drops out among many; "sita" opens at zero, too,
 * but has a posting and stays.
 */
const accounts = [ravi, account('gone', 0, []), account('sita', 0, [50])];

test('Find narrows the postings; openings, balances and closings stay those of the full ledger', () => {
  // The amount is sought as it is formatted. The balance of 1134.5 still counts the opening, and
  // no heading or footer comes without the multi flag.
  expect(told(buildLedgerView([ravi], '1,234.50'))).toEqual([
    'Opening Balance 0 100 -100',
    'S-1 1234.5 0 1134.5',
  ]);
  const all = buildLedgerView(accounts, 'urea', true);
  // The footer of ravi adds the opening to what was found, 100 + 34.5 = 134.5 in credit, beside
  // the full closing of 1100. Sita stays with a count of 0, because accounts are left out by their
  // full postings, before the search.
  expect(told(all)).toEqual([
    'ravi (1) 1100',
    'Opening Balance 0 100 -100',
    'urea 1 0 34.5 1100',
    'Totals · Closing Balance 0 134.5 1100',
    'sita (0) 50',
    'Opening Balance 0 0 0',
    'Totals · Closing Balance 0 0 50',
  ]);
  expect(all).toMatchObject({
    totals: { debit: 0, credit: 34.5 },
    withOpenings: { debit: 0, credit: 134.5 },
    closing: null,
  });
});

test('paper names the other account above the narration, and closes on the side of the balance', () => {
  const view = buildLedgerView([ravi]);
  const columns = { type: true, ref: true, particulars: true };
  const print = (hide: string[]) => {
    const search = { q: '', sort: '', hide, sel: [] };
    const list = { title: 'Ledger', things: 'entries', table: ledgerColumns(columns), view, search };
    const [model] = printedReports({ ...list, sortKeys: [], hasHeadings: false, emptyText: '' }, printed => [
      ledgerPaper(printed, { ...columns, descriptionTitle: 'Narration' }, hide),
    ]);
    // Row 0 is the opening and row 1 the first posting, so row 2 is the credit of 34.5 with the
    // narration "urea 1".
    return model?.columns.map(column => [
      column.title,
      column.value(view.rows[2]),
      column.detail?.(view.rows[2]),
    ]);
  };
  // Date, type and reference take the first three places. Credit comes before debit unless the
  // paper asks for debitFirst.
  expect(print([])?.slice(3, 6)).toEqual([
    ['Particulars', 'SALES', 'urea 1'],
    ['Credit', '34.50', undefined],
    ['Debit', '', undefined],
  ]);
  expect(print(['particulars'])?.[3]).toEqual(['Narration', 'urea 1', undefined]);

  // The opening of 100 in credit joins the postings: 34.5 + 100 = 134.5. The closing of 1100 is
  // above zero, so it stands under debit.
  expect(ledgerTotals(view, { balance: false })).toEqual([
    { label: 'Totals', values: { debit: '1,234.50', credit: '134.50' } },
    { label: 'Closing Balance (Dr)', values: { debit: '1,100.00' } },
  ]);
});

test('many ledgers in one answer fall apart by account', () => {
  const totals = (account_id: string, closing_balance: number) => ({
    account_id,
    account_name: account_id.toUpperCase(),
    opening_balance: 5,
    opening_balance_is_credit: true,
    total_debit: 0,
    total_credit: 0,
    closing_balance,
    closing_balance_is_credit: true,
  });
  // The running balance goes on from the opening of 5 in credit that totals gives to each account.
  const entry = (account_id: string, credit: number) => ({
    account_id,
    date: '2025-04-01',
    voucher_type: 'CR',
    voucher_number: 'R-1',
    voucher_reference: '',
    particulars: 'Cash',
    narration: '',
    invoice_id: '',
    cash_book_id: 'p1',
    debit: 0,
    credit,
    running_balance: 5 + credit,
    running_balance_is_credit: true,
  });
  // One entry belongs to an account that isn't listed and must vanish; "b" is listed without
  // entries and must still come out, with no postings.
  const read = readMultiLedger({
    accounts: [totals('a', 6), totals('b', 5)],
    entries: [entry('a', 1), entry('unasked', 3)],
  });
  expect(read).toMatchObject([
    { id: 'a', name: 'A', opening: -5, closing: -6, postings: [{ ref: 'R-1', balance: -6, posting: 'p1' }] },
    { id: 'b', postings: [] },
  ]);

  // A posting that another tab has added above one doesn't change that one's id, on which the cursor stands.
  const added = { ...entry('a', 2), cash_book_id: 'p0' };
  const [later] = readMultiLedger({ accounts: [totals('a', 8)], entries: [added, entry('a', 1)] });
  // The entry has moved from the first place to the second, but its id comes from cash_book_id and
  // is "p1" both times.
  expect(later?.postings[1]?.id).toBe(read[0]?.postings[0]?.id);
});

test.each([
  ['a ledger', ledgerColumns({ type: true, ref: true, particulars: true })],
  ['a ledger with interest', ledgerColumns({ type: true, ref: true, interest: true })],
  ['the accounts to confirm', CONFIRMATION_COLUMNS],
])('a window of 1,024 pixels has room for all columns of %s', (_, table) => {
  // At 16 pixels to the rem the window is 64rem wide, and the columns must stay below 63.
  expect(leastWidthRem(columnsOf(table).map(({ width }) => width))).toBeLessThan(1024 / 16 - 1);
});

test('at 1,280 pixels the larger text, too, leaves room for the figures of a ledger', () => {
  const columns = columnsOf(ledgerColumns({ type: true, ref: true, particulars: true }));
  // Only the texts are measured: at 24 pixels to the rem the window has about 53.3rem, which
  // leaves them some 32.3 after the three figures.
  const texts = columns.filter(({ numeric }) => !numeric).map(({ width }) => width);
  // Debit, credit and balance can do with 7rem each.
  expect(leastWidthRem(texts)).toBeLessThan(1280 / 24 - 3 * 7);
});

/**
 * Takes any object because the tables differ in their rows. No rows are passed, as only widths and
 * the numeric flag are read from the result.
 */
function columnsOf(table: object) {
  return gridColumns(table as ColumnTable<ListLine>, { hide: [] }, [], [], {
    totals: undefined,
    totalLabel: '',
  });
}
