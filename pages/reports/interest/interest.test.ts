/*
 * Checks the rules of the interest reports without drawing a screen or asking the engine. Raw
 * addresses go through the parsers, and their result goes on into the query, so both are tested as
 * they work together. Hand-made answers run through the ledger and party views, where the figures
 * are small enough to add up by hand. The last tests cover hidden columns and the list of linked
 * books.
 */
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { buildLedgerView } from '../ledgers/ledger-view';
import { parseConsolidatedInterestSearch } from './consolidated-statement/route';
import { companyBookOptions } from './consolidation-setup/book-options';
import { interestAdjustmentWord, interestTotals } from './interest-paper';
import { interestReportQuery } from './interest-report/model';
import { parseInterestReportSearch } from './interest-report/route';
import { parseOutstandingInterestSearch } from './outstanding-interest/route';
import { interestPartyColumns } from './parties/party-columns';
import { bothSides, buildInterestOutstandingModel, partyLine } from './parties/party-lines';
import { readCharged } from './statements';

// Values out of range are held at the nearest bound, so a rate of 100 becomes 99.99 and a basis of
// 0 becomes 1. An empty basis takes the usual 360. With many accounts a credit rate of 5 gives way
// to the usual 12, as that field isn't shown.
test.each([
  [
    { debit_rate: 100, debit_basis: 0 },
    { debit_rate: 99.99, debit_basis: 1 },
  ],
  [
    { debit_rate: '12.346', debit_basis: '' },
    { debit_rate: 12.35, debit_basis: 360 },
  ],
  [{ mode: 'single', credit_days: 30 }, { credit_days: 0 }],
  [{ mode: 'bill-wise', credit_days: 30 }, { credit_days: 30 }],
  [
    { mode: 'multiple', account: 'a', side: 'debit', credit_rate: 5 },
    { account: '', side: 'both', credit_rate: 12 },
  ],
])('an address with %o gives %o', (search, read) => {
  expect(parseInterestReportSearch(search)).toMatchObject(read);
});

test('each method asks for what it is about, and nothing before any is chosen', () => {
  // The dates are fixed, so a null can only come from missing accounts.
  const ask = (search: Record<string, unknown>) =>
    interestReportQuery(parseInterestReportSearch(search), '2026-04-01', '2026-04-30');
  expect(ask({})).toBeNull();
  expect(ask({ account: 'a' })).not.toHaveProperty('credit_days');
  // Zero credit days are still sent for Bill Wise, as text; the other methods leave the parameter
  // out altogether.
  expect(ask({ account: 'a', mode: 'bill-wise' })).toMatchObject({ account: 'a', credit_days: '0' });
  expect(ask({ mode: 'multiple', accounts: ['a', 'b'] })).toMatchObject({ accounts: '["a","b"]' });
  // No type and no accounts must not be taken for all accounts; those have to be asked for by
  // name, as two lines below.
  expect(ask({ mode: 'multiple' })).toBeNull();
  expect(ask({ mode: 'multiple', type: 'farmers' })).toMatchObject({ account_type: 'farmers' });
  expect(ask({ mode: 'multiple', type: 'all' })).toMatchObject({ account_type: '' });
});

test('a year of 5,000 days counts over companies, and credit days only bill by bill', () => {
  // The interest report would hold this basis at 999, so the two parsers must not share that
  // bound.
  expect(parseConsolidatedInterestSearch({ debit_basis: 5000, credit_days: 30 })).toMatchObject({
    debit_basis: 5000,
    credit_days: 0,
  });
});

test('Find leaves the interest and the grand total as they are, but for what stands under the lines shown', () => {
  const row = {
    id: 'r',
    date: '2026-04-01',
    voucher_type: 'SIN',
    book_reference: 'P-1',
    document_reference: '',
  };
  // Two lines of 100 and 900 debit, the first an opening, close at 1,000. Each bears interest of
  // 1, which makes 2 in all and a grand total of 1,002.
  const charged = readCharged({
    ledger: {
      account: { id: 'a', name: 'Ravi' },
      debit: 900,
      credit: 0,
      closing: 1000,
      closing_is_credit: false,
    },
    rows: [100, 900].map((amount, place) => ({
      ...{ ...row, id: `r${place}`, particulars: 'Sales', narration: '', credit: 0, company: '' },
      ...{ debit: amount, balance: amount, balance_is_credit: false, opening: place === 0 },
      ...{ days: 10, interest: 1, interest_is_credit: false, invoice_id: '', journal_entry_id: '' },
    })),
    ...{ interest: 2, interest_is_credit: false, total: 1002, total_is_credit: false },
  });
  // The search text matches the opening line alone, so the posting of 900 is hidden.
  const view = buildLedgerView([charged], 'Op.Bal');
  // Debit and days follow the one line shown, while interest and balance stay those of the whole
  // account.
  expect(view.totals).toMatchObject({ debit: 100, days: 10, interest: 2, balance: 1000 });
  // The labels are cut to 17 characters, enough to tell them apart. "Add" appears because balance
  // and interest are both debit.
  expect(interestTotals(view, 'Lakshmi').map(({ label }) => label.slice(0, 17))).toEqual([
    'Totals',
    'Total Outstanding',
    'Add : Interest Am',
    'Grand Total',
    'We confirm the ab',
  ]);
  const many = buildLedgerView([charged], 'Op.Bal', true);
  // With many accounts the footer under each one adds up only the lines shown, hence interest of
  // 1, while the totals below still hold the full 2.
  expect(many.rows.at(-1)).toMatchObject({ kind: 'footer', debit: 100, days: 10, interest: 1 });
  expect(many.totals).toMatchObject({ debit: 100, interest: 2 });
});

// A nil balance counts as "Add" whatever the sign of the interest. Otherwise equal signs add and
// opposite signs take off.
test.each([
  [0, -5, 'Add'],
  [10, 5, 'Add'],
  [10, -5, 'Less'],
  [-10, -5, 'Add'],
])('a balance of %d with interest of %d says %s', (closing, interest, word) => {
  expect(interestAdjustmentWord(closing, interest)).toBe(word);
});

test('parties are sorted within their areas, those without one last', () => {
  const party = (name: string, area: string, closing: number) =>
    partyLine({
      ...{ id: name, name, legalName: name, mobile: '', areas: area ? [area] : [], opening: 0 },
      ...{ debit: 0, credit: 0, closing, interest: 0, total: closing },
    });
  // Anand has no area, and Bala owes less than nothing, so both the fallback heading and the order
  // of signed balances are tested.
  const parties = [party('Anand', '', 1), party('Bala', 'TENALI', -50), party('Chitra', 'TENALI', 20)];
  const model = buildInterestOutstandingModel(
    parties,
    { q: '', sort: '-closing' },
    interestPartyColumns('Party', {}, false),
  );
  // The order is by signed balance from the highest, so 20 comes before -50 within TENALI. The 1
  // of Anand comes last because his group does.
  expect(model.rows.map(line => (isGroupRow(line) ? line.label : line.name))).toEqual([
    ...['TENALI', 'Chitra', 'Bala'],
    ...['Unassigned', 'Anand'],
  ]);
  // Debit and credit balances are added apart and not set off: 20 and 1 make 21 Dr, against 50 Cr.
  expect(bothSides(model.rows, 'closing')).toBe('Dr 21.00 · Cr 50.00');
});

test('openings and movements are hidden until the address says otherwise', () => {
  expect(parseOutstandingInterestSearch({}).hide).toEqual(['opening', 'debit', 'credit']);
  // An empty list is a choice of its own, namely to hide nothing, and must not bring the usual
  // columns back.
  expect(parseOutstandingInterestSearch({ hide: [] }).hide).toEqual([]);
});

test('linked books that have left this computer are still a choice', () => {
  const book = {
    ...{ path: 'shop/y1', company_name: 'Lakshmi', start_date: '2025-04-01', end_date: '2026-03-31' },
    ...{ here: true, backup: false, copy: false, error: '' },
  };
  const broken = { ...book, path: 'data/shop/y2', here: false, error: 'Unreadable.' };
  // The missing path is put first so that the select can still show its stored value. Books with
  // an error stay listed but can't be chosen, and their path is shown without its leading `data/`.
  expect(companyBookOptions([book, broken], { path: 'gone/y3', label: 'Branch' })).toEqual([
    { value: 'gone/y3', label: 'Branch · not on this device' },
    { value: 'shop/y1', label: 'Lakshmi 2025-26 · these books', disabled: false },
    { value: 'data/shop/y2', label: 'shop/y2 · Unreadable.', disabled: true },
  ]);
});
