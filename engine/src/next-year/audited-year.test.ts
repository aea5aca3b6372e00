/*
 * Checks that the books of a new year follow what is corrected late in the old one. twoYears
 * builds both from one sample: a callback changes the old books, which are then copied to a file
 * and rolled over. All tests but the last go on to call followYear, which brings later changes of
 * the old year across, and compare accounts, batches, stock or notices in the new one. Nothing
 * passes from `old` to `next` by itself, so what a test may expect there depends on where its
 * followYear call stands.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BooksDatabase, row, rows, run, value, values } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { followYear, forgetPlaces } from '../../testing/follow-year';
import { goodsReceipt } from '../../testing/goods-receipt';
import { mergeAccounts } from '../accounts/merge-accounts';
import { correctBatch } from '../documents/correct-batch';
import { createMovement } from '../goods-movements/save-movement';
import { mergeItems } from '../items/merge-items';
import { makeNextYear } from '../next-year';
import { closeBooks } from '../reports/financial/closed-books';
import type { Masters, SampleBatch, SampleItem } from '../sample/masters';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import { saveInvoice } from '../sample/save-invoice';
import { saveVoucher } from '../sample/save-voucher';
import { createAdjustment } from '../stock-adjustments/save-adjustment';
import { stockBasis } from '../stock-basis';
import { Change } from '../writing/change';
import { followedYear, keepNotices } from './followed-year';

/** A year that is closed and then audited, and the one after it. */
function twoYears(prepare: (change: Change, masters: Masters) => void) {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-audit-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { database: old, masters } = openSample(SMALL_YEAR);
  // The callback has to run before serialize. The file is a snapshot, and what a test changes in
  // `old` afterwards gets to `next` only through followYear.
  prepare(new Change(old), masters);
  const [from, to] = [join(folder, 'old.db'), join(folder, 'next.db')];
  writeFileSync(from, old.serialize());
  makeNextYear(from, to);
  const next = new Database(to);
  // Registered after the folder's removal, because Vitest runs these hooks in reverse: the
  // database closes first, and its file goes afterwards.
  onTestFinished(() => void next.close());
  return { old, next, masters };
}

/** The result of the new year on its first morning, with its stock valued as it opened. */
function firstMornings(next: BooksDatabase) {
  // 31 March is the day before the new year starts, so nothing dated in April counts. With
  // balances on the balance sheet alone, and opening stock worth the stock at hand, the result is
  // 0. A balance that opened among the expenses would show up here.
  return closeBooks(next, { as_on_date: '2026-03-31', tax_mode: stockBasis(next) }).netResult;
}

const account_type = (books: BooksDatabase, name: string) =>
  value<string>(books, 'SELECT id FROM account_types WHERE name = ?', name) ?? '';

test('an account that the audit moves opens where it belongs, whatever the new year says of it', () => {
  let loan = '';
  const { old, next } = twoYears((change, masters) => {
    const names = { display_name: 'Mahesh Loan', legal_name: 'Mahesh Loan' };
    loan = change.insert('accounts_master', {
      ...names,
      account_type: account_type(change.database, 'Expense'),
    });
    saveVoucher(change, masters, {
      type: 'CP',
      date: '2025-06-01',
      rows: [{ account: loan, debit: 10_000 }],
    });
  });
  // An empty financial_statement leaves the choice to the account's type, and a filled one
  // overrides it. That is why an Expense opens at 0 below, but at 10,000 with 'balance_sheet'.
  const audit = (books: BooksDatabase, type: string, financial_statement = '') =>
    new Change(books).update('accounts_master', loan, {
      ...{ account_type: account_type(books, type), financial_statement },
    });
  // Openings are stored in paise, so 1,000,000 reads as the 10,000 that the voucher debited.
  const opened = () =>
    row(
      next,
      `SELECT type.name AS type, financial_statement AS statement, opening_balance / 100 AS opening
       FROM accounts_master account JOIN account_types type ON type.id = account_type WHERE account.id = ?`,
      loan,
    );
  expect(opened()).toEqual({ type: 'Expense', statement: '', opening: 0 });

  // Each round starts from the one before, so the balance has to come, stay and go again: from 0
  // to 10,000, twice unchanged, and back to 0.
  for (const [type, statement, opening] of [
    ['Capital', '', 10_000],
    ['Expense', 'balance_sheet', 10_000],
    ['Current Assets', '', 10_000],
    ['Expense', '', 0],
  ] as const) {
    audit(old, type, statement);
    expect(followYear(next, old)).toEqual([]);
    expect(opened()).toEqual({ type, statement, opening });
    expect(firstMornings(next)).toBe(0);
  }

  // Now both years have changed the account. The new year's type is kept, but a balance from the
  // balance sheet can't open among income and expenses. So the account's statement becomes the
  // balance sheet, and a notice asks for a look at the type.
  audit(next, 'Purchases', 'profit_loss');
  audit(old, 'Capital');
  expect(followYear(next, old)).toEqual([expect.stringMatching(/^Mahesh Loan .*Check its type\.$/)]);
  expect(opened()).toEqual({ type: 'Purchases', statement: 'balance_sheet', opening: 10_000 });
  expect(firstMornings(next)).toBe(0);
  // Following again with nothing changed must not repeat the notice.
  expect(followYear(next, old)).toEqual([]);
  audit(old, 'Expense');
  followYear(next, old);
  // With the balance gone, the statement returns to the 'profit_loss' that the new year had
  // chosen, not to an empty one.
  expect(opened()).toEqual({ type: 'Purchases', statement: 'profit_loss', opening: 0 });
});

test('an account that both years have made under one name opens on the balance sheet', () => {
  const { old, next, masters } = twoYears(() => undefined);
  const make = (books: BooksDatabase, type: string) =>
    new Change(books).insert('accounts_master', {
      ...{ display_name: 'Drawings', legal_name: 'Drawings', account_type: account_type(books, type) },
    });
  // Both are made after the new year was, so nothing but the name links them. accountOfNewYear
  // doesn't find the old id in the new books and falls back to the name.
  const [drawings, own] = [make(old, 'Capital'), make(next, 'Expense')];
  const rows = [{ account: drawings, debit: 50_000 }];
  saveVoucher(new Change(old), masters, { type: 'CP', date: '2026-03-30', rows });
  expect(followYear(next, old)).toContainEqual(expect.stringMatching(/^Drawings .*Check its type\.$/));
  const statement = 'SELECT financial_statement FROM accounts_master WHERE id = ?';
  expect(value(next, statement, own)).toBe('balance_sheet');
  expect(firstMornings(next)).toBe(0);
});

test('in a year that an earlier version made, types and batches follow, but for batches corrected there', () => {
  const { old, next, masters } = twoYears(() => undefined);
  forgetPlaces(next);
  const [first, second] = masters.items.filter(({ batches }) => batches.length > 0);
  const [one, other] = [first?.batches[0]?.id ?? '', second?.batches[0]?.id ?? ''];
  const rename = (books: BooksDatabase, batch: string, number: string) =>
    new Change(books).update('stock_batches', batch, { number });
  rename(old, one, 'N7');
  rename(next, other, 'N8');
  // The logged change names the second batch, which then keeps its N8. The first has no such entry
  // and takes N7 from the old year.
  run(
    next,
    `INSERT INTO request_log (received, changes, outcome) VALUES ('', ?, 'done')`,
    JSON.stringify([{ op: 'changed', table: 'stock_batches', ids: [other] }]),
  );
  followYear(next, old);
  const number = (batch: string) => value(next, 'SELECT number FROM stock_batches WHERE id = ?', batch);
  expect([one, other].map(number)).toEqual(['N7', 'N8']);
});

const RIGHT = { number: 'N7', manufactured: '2024-06-01', expiry: '2026-06-01' };

/** March bought 20 units of a batch; April buys some more goods, perhaps, and sells 5 of that batch. */
function correctedLate(bought?: 'same' | 'right') {
  let line: { item: SampleItem; batch: SampleBatch } | undefined;
  // With details this is a purchase of 20 units from the supplier, without them a sale of 5 to the
  // customer.
  const bill = (change: Change, masters: Masters, date: string, details?: typeof RIGHT) => {
    const [supplier, customer] = [masters.suppliers[0], masters.customers[0]];
    if (!line || !supplier || !customer) throw new Error('The sample has no goods.');
    const given = { date, payment: 'credit' } as const;
    if (!details) {
      saveInvoice(change, masters, {
        ...given,
        type: 'SIN',
        party: customer,
        lines: [{ ...line, units: 5 }],
      });
      return;
    }
    const lines = [{ ...line, units: 20, batch: { ...line.batch, ...details } }];
    saveInvoice(change, masters, { ...given, type: 'PIN', party: supplier, lines });
  };
  const { old, next, masters } = twoYears((change, masters) => {
    const item = masters.items.find(({ batches }) => batches.length > 1);
    const [batch] = item?.batches ?? [];
    if (!item || !batch) throw new Error('The sample has no batches.');
    line = { item, batch };
    bill(change, masters, '2026-03-20', batch);
  });
  const wrong = line?.batch ?? { ...RIGHT, id: '' };
  if (bought) bill(new Change(next), masters, '2026-04-02', bought === 'same' ? wrong : RIGHT);
  bill(new Change(next), masters, '2026-04-03');
  // Counted before the correction, while this stock is still under the wrong batch's id.
  // Quantities are stored in thousandths of a unit.
  const left = Number(value(old, 'SELECT sum(quantity) / 1000 FROM stock_moves WHERE batch = ?', wrong.id));
  correctBatch(new Change(old), wrong.id, line?.item.id ?? '', RIGHT);
  followYear(next, old);
  expect(values(next, 'PRAGMA foreign_key_check')).toEqual([]);
  expect(followYear(next, old)).toEqual([]);
  // A sum over no rows is null, so a batch without any moves gives null here and not 0.
  const units = (number: string) =>
    value(
      next,
      `SELECT sum(quantity) / 1000 FROM stock_moves JOIN stock_batches batch ON batch.id = batch
       WHERE stock_moves.item = ? AND number = ?`,
      line?.item.id,
      number,
    );
  const sold = values(
    next,
    `SELECT batch_number || ' ' || expiry FROM invoice_items line JOIN invoice_master bill ON bill.id = invoice
     WHERE invoice_type = 'SIN'`,
  );
  const [isRight, isWrong] = [RIGHT, wrong].map(({ number, expiry }) => `${number} ${expiry}`);
  return {
    sold: sold.map(batch => (batch === isRight ? 'right' : batch === isWrong ? 'wrong' : batch)),
    // How many units the batch has beside those that came over.
    right: Number(units(RIGHT.number)) - left,
    wrong: units(wrong.number),
  };
}

// April sells 5 each time. With nothing bought, the right batch has 5 fewer than came over. When
// April bought 20 of the wrong batch, that purchase and the sale stay with it, which leaves 20 - 5
// = 15 there. When it bought 20 of the right one, these join the units that came over, and the
// batch has 20 - 5 = 15 beside them.
test.each([
  ['with what was sold of it', undefined, { sold: ['right'], right: -5, wrong: null }],
  ['but for what April bought of it, and its bills', 'same', { sold: ['wrong'], right: 0, wrong: 15 }],
  ['and joins what April bought of the right one', 'right', { sold: ['right'], right: 15, wrong: null }],
] as const)('a batch that is corrected late is corrected in the new year, %s', (_how, bought, found) => {
  expect(correctedLate(bought)).toEqual(found);
});

test('an account that was merged last year is not told to be gone any more once a restore there brings it back', () => {
  const { old, next, masters } = twoYears(() => undefined);
  const backup = new Database(old.serialize());
  const [remove = '', keep = ''] = masters.customers.map(({ account }) => account);
  mergeAccounts(new Change(old), { remove, keep });
  // The new year may have notices already, so both checks below compare with this list.
  const { notices } = followedYear(next);
  keepNotices(new Change(next), followYear(next, old));
  const gone = expect.stringContaining('is not in the old year any more');
  expect(followedYear(next).notices).toEqual([...notices, gone]);
  // The backup was copied before the merge. With it the account has a closing balance again where
  // the last run found none, so carriedAccounts counts it as returned, and its notice goes.
  followYear(next, backup);
  expect(followedYear(next).notices).toEqual(notices);
});

test('a batch that is corrected late and whose item is merged into another opens with that one', () => {
  const { old, next, masters } = twoYears(() => undefined);
  const packs = groupBy(
    masters.items.filter(({ batches }) => batches.length > 0),
    ({ listed }) => listed.packing_label,
  );
  const [from, into] = [...packs.values()].find(items => items.length > 1) ?? [];
  const batch = from?.batches[0]?.id ?? '';
  const change = new Change(old);
  correctBatch(change, batch, from?.id ?? '', RIGHT);
  mergeItems(change, { from: from?.id ?? '', into: into?.id ?? '' });
  followYear(next, old);
  const held = `SELECT move.item, sum(quantity) AS units FROM stock_moves move JOIN stock_batches batch
    ON batch.id = batch WHERE number = ? GROUP BY move.item HAVING units <> 0`;
  expect(rows(next, held, RIGHT.number)).toEqual(rows(old, held, RIGHT.number));
  // Without this check, two empty lists would pass as equal above.
  expect(rows(old, held, RIGHT.number)).toMatchObject([{ item: into?.id }]);
});

// Both cases bill the 10 units that were received; the second splits them over two lines.
test.each([
  ['bill', [10]],
  ['bill with free goods', [8, 2]],
])('what March lost late is taken off the batch that its goods got from their %s in April', (_, billed) => {
  let id = '';
  const typed = { batch_number: '', manufactured: '', expiry: '' };
  const { old, next, masters } = twoYears((change, masters) => {
    run(change.database, 'DELETE FROM inventory_opening_lots');
    run(change.database, 'DELETE FROM stock_moves');
    // The goods arrive with blank batch fields, and the bill in April is the first to name a batch
    // for them.
    id = createMovement(change, { ...goodsReceipt({ masters }, '2026-03-25'), ...typed });
  });
  const [item, party] = [masters.items[0], masters.suppliers[0]];
  if (!item || !party) throw new Error('The sample has no goods.');
  const lines = billed.map(units => {
    const taken = [{ movement_id: id, quantity: units, reference: '', movement_date: '2026-03-25' }];
    return { item, units, batch: { id: '', ...RIGHT }, taken };
  });
  saveInvoice(new Change(next), masters, {
    type: 'PIN',
    date: '2026-04-05',
    party,
    payment: 'credit',
    lines,
  });

  const lost = { adjustment_date: '2026-03-30', quantity_change: -2, reason: 'damage', narration: '' };
  const stock_batch =
    value<string>(old, 'SELECT stock_batch FROM inventory_movements WHERE id = ?', id) ?? '';
  createAdjustment(new Change(old), { ...lost, product: item.id, stock_batch });
  followYear(next, old);
  const held = `SELECT number || ' ' || (sum(quantity) / 1000) FROM stock_moves
    JOIN stock_batches batch ON batch.id = batch WHERE stock_moves.item = ? GROUP BY batch.id`;
  // Of 10 received, 2 are lost and 8 remain. The query doesn't leave out batches at zero, so a
  // batch that kept any moves would show as a second entry.
  expect(values(next, held, item.id)).toEqual(['N7 8']);
});

test('goods of March take the batch that their bill names in April, also where others went without a bill', () => {
  let id = '';
  const { next, masters } = twoYears((change, masters) => {
    const goods = goodsReceipt({ masters }, '2026-03-25');
    const stock_batch = masters.items[0]?.batches[0]?.id ?? '';
    id = createMovement(change, goods);
    createMovement(change, {
      ...{ ...goods, stock_batch, batch_number: '', manufactured: '', expiry: '', quantity_change: -4 },
      ...{ movement_type: 'delivery', business_purpose: 'sale' },
    });
  });
  const [item, party] = [masters.items[0], masters.suppliers[0]];
  if (!item || !party) throw new Error('The sample has no goods.');
  // Asks only for the receipt's batch and the one on the bill, so the batch that the delivery of 4
  // was taken from stays out of the count.
  const held = () =>
    values(
      next,
      `SELECT number || ' ' || (sum(quantity) / 1000) FROM stock_moves JOIN stock_batches batch ON batch.id = batch
       WHERE stock_moves.item = ? AND number IN ('NEW1', @right) GROUP BY batch.id`,
      item.id,
      { right: RIGHT.number },
    );
  expect(held()).toEqual(['NEW1 10']);
  const taken = [{ movement_id: id, quantity: 10, reference: '', movement_date: '2026-03-25' }];
  const lines = [{ item, units: 10, batch: { id: '', ...RIGHT }, taken }];
  const bill = { type: 'PIN', date: '2026-04-05', payment: 'credit', party } as const;
  saveInvoice(new Change(next), masters, { ...bill, lines });
  // All 10 units move to the batch on the bill. NEW1 would still be listed if any moves were left
  // on it.
  expect(held()).toEqual([`${RIGHT.number} 10`]);
});
