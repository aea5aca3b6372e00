/*
 * Makes one set of sample books and measures three groups of work on that file: reports, the
 * writing of a bill, and stock divided among godowns. Each group gets its own connection, closes
 * it at its end, and prints medians beside the median of a bare statement. The groups share the
 * file, so their order counts: the reports see the books as they were made, while the two later
 * groups change them. The folder is removed at the end, also after a failure.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BooksDatabase, openReadOnly, openWritable, value, values } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { listAccounts } from '../src/accounts/list-accounts';
import { documentRegister } from '../src/documents/register';
import { accountSums } from '../src/figures/account-sums';
import { accountsOfTypes } from '../src/figures/accounts-of-types';
import { stockPeriod } from '../src/figures/stock-period';
import { yearBounds } from '../src/figures/year-bounds';
import { listItems } from '../src/items/list-items';
import { balanceSheet, profitAndLoss, tradingAccount } from '../src/reports/financial/final-accounts';
import { groupedBalanceSheet } from '../src/reports/financial/grouped-balance-sheet';
import { trialBalance } from '../src/reports/financial/trial-balance';
import { unbalancedDocuments } from '../src/reports/financial/unbalanced-documents';
import { godownBoard } from '../src/reports/goods/godown-board';
import { poolMovement } from '../src/reports/goods/pool-movement';
import { returnRegister } from '../src/reports/gst/return-register';
import { taxSummary } from '../src/reports/gst/tax-summary';
import { outstandingInterest } from '../src/reports/interest/outstanding-interest';
import { accountLedger } from '../src/reports/ledgers/account-ledger';
import { multiLedger } from '../src/reports/ledgers/multi-ledger';
import { cashBook } from '../src/reports/money/cash-book';
import { fourColumnDayBook } from '../src/reports/money/four-column-day-book';
import { billAgeing } from '../src/reports/outstanding/bill-ageing';
import { categoryOutstanding } from '../src/reports/outstanding/category-outstanding';
import { outstandingDetail } from '../src/reports/outstanding/outstanding-detail';
import { partyOutstanding } from '../src/reports/outstanding/party-outstanding';
import { batchWiseStock } from '../src/reports/stock/batch-wise-stock';
import { closingStock } from '../src/reports/stock/closing-stock';
import { closingStockValuation } from '../src/reports/stock/closing-stock-valuation';
import { stockBoard } from '../src/reports/stock/stock-board';
import { stockLedger } from '../src/reports/stock/stock-ledger';
import { REGISTERS, stockRegister } from '../src/reports/stock/stock-registers';
import { stockRows } from '../src/reports/stock/stock-rows';
import { draftInvoice } from '../src/sample/draft-invoice';
import { FULL_YEAR, makeSampleBooks, type SampleBooks } from '../src/sample/sample-books';
import { saveInvoice } from '../src/sample/save-invoice';
import { INVOICE_TYPES } from '../src/schema/document-tables';
import { godownStock } from '../src/stock-pools/godown-stock';
import { stockEntries } from '../src/stock-pools/stock-entries';
import { voucherRegister } from '../src/vouchers/voucher-register';
import { Change } from '../src/writing/change';
import { median, report } from '../testing/measure';
import { placeEverything } from '../testing/place-everything';

// Each figure of a large shop's year beside the bare SQL that it can't be faster than.

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
const file = join(folder, 'data.db');
try {
  console.log('Making the books of a large shop…');
  const start = performance.now();
  const sample = makeSampleBooks(file, FULL_YEAR);
  const seconds = ((performance.now() - start) / 1000).toFixed(0);
  // Size is in millions of bytes, rounded: 48,300,000 bytes print as 48 MB.
  console.log(`${seconds} s, ${Math.round(statSync(file).size / 1e6)} MB\n`);
  // Reads go first, before any row is added or changed. Each call returns only after closing its
  // connection, so the next one opens the file with the former connection gone.
  benchReads(openReadOnly(file));
  benchWrites(openWritable(file), sample);
  benchGodowns(openWritable(file));
} finally {
  rmSync(folder, { recursive: true });
}

/**
 * Times the bare queries first and then each report beside the one closest to the rows it needs.
 * The connection is read-only, so no report can change what the next one reads.
 */
function benchReads(database: BooksDatabase): void {
  const year = yearBounds(database);
  // Only the start moves; the end stays that of the year. A report of this period has half a year
  // of entries before its first day.
  const secondHalf = { ...year, start: '2025-10-01' };
  const closing = { as_on_date: year.end, tax_mode: 'inclusive' } as const;
  // Stock is valued once for each day and state of the books, so a new day costs what a save does.
  let days = 0;
  // Goes one day further back at each call: with a year that ends on 2026-03-31, the first call
  // gives 2026-03-30 and the second 2026-03-29. The counter is shared by all figures that use it,
  // so none of them meets a day that another has already had valued. A fixed day would be valued
  // in the first run and merely looked up in the others.
  const nextDay = () => {
    days += 1;
    return addDays(year.end, -days);
  };
  const everyParty = { group_by: 'area', groups: [], include_zero: true } as const;
  const category = value<string>(database, 'SELECT min(id) FROM item_categories') ?? '';
  const bare = (sql: string) => {
    const statement = database.prepare(sql).raw();
    return median(() => statement.all());
  };
  // One grouped pass over all postings, the bound of most figures that are made from accounts. The
  // pass over stock moves below does the same for goods, and a balance sheet that must value its
  // stock anew is held against the sum of both.
  const ledger = bare('SELECT account, sum(debit), sum(credit) FROM ledger GROUP BY account');
  const goods = bare('SELECT item, sum(quantity) FROM stock_moves GROUP BY item');
  // The rows of the chosen accounts in the order of a ledger. The ids travel as one JSON array in
  // a single parameter, so the same statement serves one account or thousands. INDEXED BY makes
  // SQLite refuse the statement if it can't use that index, so the bound can't quietly turn into a
  // scan of the whole table.
  const postingsOf = (accounts: string[]) => {
    const statement = database.prepare(
      `SELECT * FROM ledger INDEXED BY ledger_by_account
       WHERE account IN (SELECT value FROM json_each(?)) ORDER BY account, date, entry, position`,
    );
    const chosen = JSON.stringify(accounts);
    return median(() => statement.raw().all(chosen));
  };
  // Picks the account whose number of postings is nearest to 5,000: one with 4,900 is 100 away and
  // comes before one with 5,200, which is 200 away. The figure's name is therefore approximate.
  const [account = ''] = values<string>(
    database,
    'SELECT account FROM ledger GROUP BY account ORDER BY abs(count(*) - 5000) LIMIT 1',
  );
  const parties = values<string>(database, accountsOfTypes(...PARTY_TYPES));
  // The item with the most stock moves, the longest stock ledger in these books.
  const busiest = String(
    value(database, 'SELECT item FROM stock_moves GROUP BY item ORDER BY count(*) DESC LIMIT 1'),
  );
  // Looked up by name, because the registers of stock below take the category's id.
  const seeds = String(value(database, "SELECT id FROM item_categories WHERE name = 'SEEDS'"));
  const ofCategory = { start_date: year.start, end_date: year.end, category: seeds };
  const ofItem = bare(`SELECT * FROM stock_moves WHERE item = '${busiest}' ORDER BY date, n`);
  // One row for each bill and tax rate, so a bill with goods at two rates gives two rows. The GST
  // figures are held against this pass over all bill lines, even the one that covers a single
  // month.
  const taxes = bare(
    'SELECT invoice, tax_rate, sum(taxable_amount), sum(cgst_amount) FROM invoice_items GROUP BY invoice, tax_rate',
  );
  const november = { start: '2025-11-01', end: '2025-11-30' };
  const gstr1 = {
    direction: 'output',
    purchaseDate: 'posting',
    hsn_grouping: 'hsn',
    order_by: 'date',
    exclude_exempt_b2b: false,
    exclude_other_charges: false,
  } as const;
  // The bounds written as calls, such as postingsOf, are timed while this list is built, before
  // the first report runs. The reports themselves wait as functions for the loop at the end. A
  // report that returns rows lazily has to be spread into an array here, or its rows would never
  // be produced and the time would mean nothing.
  const figures: [name: string, bound: number, work: () => unknown][] = [
    [
      'a ledger of 5,000 postings',
      postingsOf([account]),
      () => accountLedger(database, year, { account, include_zero_entries: false }),
    ],
    ['ledgers of all parties', postingsOf(parties), () => multiLedger(database, year, parties)],
    [
      'outstanding of all customers with interest',
      postingsOf(parties),
      () => outstandingInterest(database, year, { kind: 'all', rate: 12, days_basis: 360, groups: [] }),
    ],
    ['sums of all accounts', ledger, () => accountSums(database, year)],
    ['trial balance', ledger, () => trialBalance(database, year)],
    ['trial balance of half a year', ledger, () => trialBalance(database, secondHalf)],
    [
      'balance sheet after a save',
      ledger + goods,
      () => balanceSheet(database, { ...closing, as_on_date: nextDay() }),
    ],
    ['balance sheet, stock as valued', ledger, () => balanceSheet(database, closing)],
    ['trading account', ledger, () => tradingAccount(database, closing)],
    ['profit and loss', ledger, () => profitAndLoss(database, closing)],
    ['grouped balance sheet', ledger, () => groupedBalanceSheet(database, closing)],
    ['check of the trial balance', ledger, () => unbalancedDocuments(database, year)],
    [
      'closing stock, item by item',
      goods,
      () => closingStockValuation(database, { ...closing, method: 'purchase_layers' }),
    ],
    [
      'outstanding of all customers',
      ledger,
      () => partyOutstanding(database, year, { party: 'customer', include_zero: true }),
    ],
    ['outstanding in detail', ledger, () => outstandingDetail(database, year, everyParty)],
    [
      'outstanding of a category',
      ledger,
      () => categoryOutstanding(database, year, { ...everyParty, category }),
    ],
    [
      'bill ageing of all customers',
      ledger,
      () =>
        billAgeing(database, {
          ...everyParty,
          as_on_date: year.end,
          party_type: 'customer',
          include_unassigned: true,
          b1: 30,
          b2: 60,
          b3: 90,
          b4: 120,
        }),
    ],
    ['accounts, as sent', ledger, () => listAccounts(database)],
    ['items, as sent', goods, () => listItems(database)],
    ['register of bills', ledger, () => documentRegister(database, { period: year, types: INVOICE_TYPES })],
    ['cash book', ledger, () => cashBook(database, year)],
    ['day book of all documents', ledger, () => fourColumnDayBook(database, year, 'standard')],
    ['register of vouchers', ledger, () => voucherRegister(database, year)],
    ['stock of all items over the year', goods, () => stockPeriod(database, year)],
    ['stock of all batches over the year', goods, () => stockPeriod(database, year, 'batch')],
    [
      'stock statement of half a year',
      goods,
      () => stockRows(database, secondHalf, { include_zero: true, group_by: 'product' }),
    ],
    [
      'stock board by technical names',
      goods,
      () =>
        stockBoard(database, {
          as_of: secondHalf.start,
          variant: 'technical',
          include_zero: true,
          balance_at: 'start',
        }),
    ],
    ['stock by batches', goods, () => batchWiseStock(database, { balance: 'all' })],
    [
      'closing stock of another day',
      goods,
      () => closingStock(database, { end_date: nextDay(), tax_basis: 'inclusive' }),
    ],
    ['ledger of the busiest item', ofItem, () => stockLedger(database, busiest, year, 'bill_wise')],
    ['Form N of 690 items', goods, () => [...stockRegister(database, REGISTERS.formN, ofCategory)]],
    [
      'Appendix B of 690 items, bill by bill',
      goods,
      () => [...stockRegister(database, REGISTERS.appendixB, ofCategory)],
    ],
    ['GSTR-1 of a month', taxes, () => returnRegister(database, { ...gstr1, period: november })],
    [
      'GSTR-3B of the year',
      taxes,
      () => taxSummary(database, { period: year, purchaseDate: 'posting' }, { withBills: false }),
    ],
    [
      'its bills',
      taxes,
      () => taxSummary(database, { period: year, purchaseDate: 'posting' }, { withBills: true }),
    ],
  ];
  // Runs in the order of the list. The balance sheet for ever new days comes before the one whose
  // day stays the same, and that one is valued at most in its first run, which the median leaves
  // out of account.
  for (const [name, bound, work] of figures) report(name, median(work), bound);
  database.close();
}

/** The bound is a commit of one changed row: what the disk takes to have anything for sure. */
function benchWrites(database: BooksDatabase, { masters, random }: SampleBooks): void {
  // This one Change serves the small update alone; each bill below is written through a Change of
  // its own.
  const change = new Change(database);
  const commit = median(() =>
    change.update('document_series', masters.book('SIN', '').series, { multi_key: '' }),
  );
  // Calling `save` begins a transaction, runs the function and commits, and an error inside rolls
  // everything back. The draft is made inside too, so its reading of the books counts towards the
  // time. Each run draws a fresh draft and leaves one more bill in the file.
  const save = database.transaction(() => {
    saveInvoice(new Change(database), masters, draftInvoice(database, random, masters, 'SIN', '2026-03-31'));
  });
  report('a bill written and committed', median(save), commit);
  database.close();
}

/** Every entry lies in one of three godowns; the bound is one join of all that is placed with the goods it places. */
function benchGodowns(database: BooksDatabase): void {
  // Has to come before anything is timed: the bound starts from the placed quantities, and the
  // figures are meant to be measured with all goods in place.
  placeEverything(new Change(database));
  const year = yearBounds(database);
  // CROSS JOIN keeps SQLite to the written order: it walks the placed quantities and looks up the
  // stock moves for each. Id and type of the source are compared together, since a move is matched
  // by both. The sums come out by item and location.
  const bare = database
    .prepare(
      `SELECT move.item, placed.location, sum(placed.quantity) FROM inventory_stock_allocations placed
       CROSS JOIN stock_moves move ON move.source_id = placed.source_id AND move.source_type = placed.source_type
       GROUP BY move.item, placed.location`,
    )
    .raw();
  // Measured once and used for all figures here, also for the entries of a single item, which may
  // well come out below it.
  const bound = median(() => bare.all());
  // Asked again on this connection, because the bill bench has added bills since the reports were
  // timed and another item may lead now.
  const item = String(
    value(database, 'SELECT item FROM stock_moves GROUP BY item ORDER BY count(*) DESC LIMIT 1'),
  );
  const board = { as_on_date: year.end, location: '', category_id: '' };
  const pool = { category_id: '', channel: 'retail', unit: 'units', order_by: 'page' } as const;
  const figures: [name: string, work: () => unknown][] = [
    ['stock in godowns, for a bill', () => godownStock(database, '')],
    ['godown stock board', () => godownBoard(database, board)],
    ['wholesale / retail movement', () => poolMovement(database, year, pool)],
    ['the entries of the busiest item', () => stockEntries(database, item)],
  ];
  for (const [name, work] of figures) report(name, median(work), bound);
  database.close();
}
