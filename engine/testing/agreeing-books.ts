/*
 * Runs one set of books through every check of agreement and then rewrites its journals to see
 * that nothing changes. Most checks compare two reports of the same figure, or a period with its
 * two parts: the year up to the given day and the rest from the next one. They share the trial
 * balance, stockPeriod and accountRows as common ground, with money in paise, goods in thousandths
 * of a unit and debit as the positive side. The rewriting comes last and writes to the database,
 * so the checks before it see the books as they were kept.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { RatedDocumentRow } from '@zarvo/native-contract/books/documents/document-register';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { type BooksDatabase, rows, tuples, values } from '@zarvo/service/database';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { expect } from 'vitest';
import { listAccounts } from '../src/accounts/list-accounts';
import { documentRegister } from '../src/documents/register';
import { readInvoice } from '../src/documents/saved-invoice';
import { accountMoves, accountRows } from '../src/figures/account-rows';
import { accountsOfTypes } from '../src/figures/accounts-of-types';
import { billLines } from '../src/figures/bill-lines';
import { categoryShares, type Shares } from '../src/figures/category-shares';
import { godownBalances } from '../src/figures/godown-balances';
import type { TaxMode } from '../src/figures/line-cost';
import { poolPeriod } from '../src/figures/pool-period';
import { type OwedSide, settle } from '../src/figures/settle';
import { stockPeriod } from '../src/figures/stock-period';
import { type Period, yearBounds } from '../src/figures/year-bounds';
import { allItems } from '../src/items/list-items';
import { moveStock } from '../src/journals/move-stock';
import { post, type VoucherRow } from '../src/journals/post';
import { extraDiscounts } from '../src/reports/analytics/extra-discounts';
import { balanceSheet, profitAndLoss, tradingAccount } from '../src/reports/financial/final-accounts';
import { groupedBalanceSheet } from '../src/reports/financial/grouped-balance-sheet';
import { unbalancedDocuments } from '../src/reports/financial/unbalanced-documents';
import { accountLedger } from '../src/reports/ledgers/account-ledger';
import { multiLedger } from '../src/reports/ledgers/multi-ledger';
import { salesLedger } from '../src/reports/ledgers/sales-ledger';
import { closingStockValuation } from '../src/reports/stock/closing-stock-valuation';
import { stockRows } from '../src/reports/stock/stock-rows';
import { INVOICE_TYPES } from '../src/schema/document-tables';
import { stockBasis } from '../src/stock-basis';
import { Change } from '../src/writing/change';
import { expectAnalysesToAgree } from './agreeing-analyses';
import { expectInterestToAgree } from './agreeing-interest';
import { expectLineReportsToAgree } from './agreeing-lines';
import { expectMoneyBooksToAgree } from './agreeing-money-books';
import { expectOutstandingToAgree } from './agreeing-outstanding';
import { expectPartyAnalysesToAgree } from './agreeing-party-analyses';
import { expectReturnsToAgree } from './agreeing-returns';
import { expectStockReportsToAgree } from './agreeing-stock';
import { expectKeptSumsToAgree } from './agreeing-sums';
import { expectValuesToAgree } from './agreeing-values';
import { readTrialBalance, readWritten } from './read-written';

/**
 * Every figure comes out the same by whichever way it is asked for, split at any day of the year, and the journals
 * hold exactly what the documents say.
 */
export function expectBooksToAgree(database: BooksDatabase, day: string): void {
  const year = yearBounds(database);
  expectKeptSumsToAgree(database);
  expectLedgersToAgree(database, year, day);
  expectSettlementsToAgree(database, { start: year.start, end: day });
  expectStockToAgree(database, year, day);
  expectValuesToAgree(database, split(year, day));
  expectPlacesToAgree(database, { start: day, end: year.end });
  expectLinesToAgree(database, year);
  expectReportsToAgree(database, { start: day, end: year.end });
  expectOutstandingToAgree(database, { start: day, end: year.end });
  expectInterestToAgree(database, { start: day, end: year.end });
  expectFinalAccountsToAgree(database, day, 'inclusive');
  expectFinalAccountsToAgree(database, day, 'exclusive');
  expectStockReportsToAgree(database, split(year, day), itemsOf(database));
  expectReturnsToAgree(database, { start: day, end: year.end });
  expectReturnsToAgree(database, year);
  expectLineReportsToAgree(database, year);
  expectAnalysesToAgree(database, { start: day, end: year.end });
  expectPartyAnalysesToAgree(database, year);

  // The text is taken before the rewriting, since post and moveStock replace the very rows it is
  // made of. The kept sums are checked once more afterwards because the rewriting has to leave
  // them right as well.
  const before = journals(database);
  rewriteJournals(database);
  expect(journals(database)).toBe(before);
  expectKeptSumsToAgree(database);
}

export function accountsOf(database: BooksDatabase): Account[] {
  // listAccounts hands over the encoded JSON bytes, which are decoded and parsed here.
  return JSON.parse(new TextDecoder().decode(listAccounts(database)));
}

export function itemsOf(database: BooksDatabase): StockItem[] {
  return allItems(database);
}

/** All money and goods that move, as one text. */
export function journals(database: BooksDatabase): string {
  // Both lists are sorted by their contents, so the order in which rows were inserted cannot make
  // two equal journals differ. Every ledger column is compared, but of the stock moves just the
  // named ones, so a column added there has to be named here to be checked.
  const rows = [
    tuples(database, 'SELECT * FROM ledger ORDER BY entry, position'),
    tuples(
      database,
      `SELECT entry, item, batch, date, kind, quantity, source_type, source_id, invoice, party_account, trade_channel,
           cost_exclusive, cost_inclusive
         FROM stock_moves ORDER BY entry, source_id, invoice, quantity, cost_inclusive`,
    ),
  ];
  return JSON.stringify(rows);
}

function rewriteJournals(database: BooksDatabase): void {
  // A single Change takes all the writing, so that its notes can be looked at once at the end.
  const change = new Change(database);
  const ids = (sql: string) => values<string>(database, sql);
  for (const id of ids('SELECT id FROM invoice_master')) {
    post(change, { kind: 'invoice', id });
    moveStock(change, { kind: 'invoice', id });
  }
  // Vouchers that belong to an invoice are left out, as the loop above posts from the invoices
  // themselves.
  for (const id of ids('SELECT id FROM journal_master WHERE invoice IS NULL')) {
    // Such a voucher is posted from its own ledger rows, so they are read before post replaces
    // them, and in the order of position, which the journal text also compares.
    const found = rows(
      database,
      'SELECT * FROM ledger WHERE entry = (SELECT entry FROM journal_master WHERE id = ?) ORDER BY position',
      id,
    );
    post(change, { kind: 'voucher', id, rows: found as VoucherRow[] });
  }
  for (const id of ids('SELECT id FROM inventory_movements'))
    moveStock(change, { kind: 'inventory_movement', id });
  for (const id of ids('SELECT id FROM stock_adjustments')) moveStock(change, { kind: 'adjustment', id });
  // An item may have several opening lots, but its opening balance is written by item, so DISTINCT
  // keeps it to one call each.
  for (const id of ids('SELECT DISTINCT item FROM inventory_opening_lots')) {
    moveStock(change, { kind: 'opening_balance', id });
  }
  // Rewriting books that already agree must give no cause for a note.
  expect(change.notes).toEqual([]);
}

const paise = (rupees: number) => Math.round(rupees * 100);

function expectLedgersToAgree(database: BooksDatabase, year: Period, day: string): void {
  // The comparison is exact, without tolerance, and names the entries whose sides differ.
  const unequal = rows(database, 'SELECT entry FROM ledger GROUP BY entry HAVING sum(debit) <> sum(credit)');
  expect(unequal).toEqual([]);

  const accounts = accountsOf(database);
  const [before, after] = split(year, day);
  const balances = (period: Period) => balancesOf(database, accounts, period);
  const closing = (period: Period) => balances(period).map(balance => balance.closing);
  // These lists are compared by position, so accountRows has to answer in the order of the ids it
  // was given. What one part closes with, the next opens with.
  expect(balances(after).map(balance => balance.opening)).toEqual(closing(before));
  expect(closing(after)).toEqual(closing(year));
  expect(closing(year)).toEqual(
    accounts.map(account => {
      // Debit is positive: an opening credit of 500 with 200 debited and 50 credited gives -50000
      // + 20000 - 5000 = -35000 paise.
      const opening = paise(account.opening_balance) * (account.opening_balance_type === 'debit' ? 1 : -1);
      return opening + paise(account.total_debit) - paise(account.total_credit);
    }),
  );
}

/** From the ledgers, which have to agree with the trial balance in each of their figures. */
function balancesOf(database: BooksDatabase, accounts: Account[], period: Period) {
  const entries = new Map(readTrialBalance(database, period).map(entry => [entry.account_id, entry]));
  // The trailing || 0 turns -0 into 0. A zero amount marked as credit gives 0 * -1 = -0, which the
  // expectations tell apart from 0.
  const signed = (amount = 0, isCredit = false) => paise(amount) * (isCredit ? -1 : 1) || 0;
  return accountRows(
    database,
    accounts.map(account => account.id),
    period,
  ).map(({ account, rows, ...figures }) => {
    // An account that the trial balance leaves out is expected to have zeros throughout.
    const entry = entries.get(account);
    // The figures are all that accountRows returns besides the account and its rows, so a new
    // field there fails this check until it is listed.
    expect(figures).toEqual({
      opening: signed(entry?.opening_balance, entry?.opening_balance_is_credit),
      debit: signed(entry?.period_debit),
      credit: signed(entry?.period_credit),
      closing: signed(entry?.closing_balance, entry?.closing_balance_is_credit),
    });
    // The running balance of the last row must arrive at the closing; without rows the opening
    // must already be it.
    expect(rows.at(-1)?.balance ?? figures.opening).toBe(figures.closing);
    return figures;
  });
}

/** What bills and payments leave of each other is the party's balance, also when it is divided by category. */
function expectSettlementsToAgree(database: BooksDatabase, period: Period): void {
  const parties = values<string>(database, accountsOfTypes(...PARTY_TYPES));
  const statements = accountMoves(database, parties, period);
  for (const side of ['debit', 'credit'] as const) {
    // Each party is settled twice, once with debits as the bills and once with credits, whichever
    // way its balance lies.
    for (const { statement, shares, settledOpening } of categoryShares(database, statements, side)) {
      const { owed, advances } = settle(statement, side);
      const rests = owed.reduce((sum, item) => sum + item.rest, 0);
      const unused = advances.reduce((sum, advance) => sum + advance.amount, 0);
      // On the credit side the balance is turned round: rests of 50000 less unused advances of
      // 20000 must match a closing of -30000. Here too || 0 removes a -0.
      expect(rests - unused).toBe(side === 'debit' ? statement.closing : -statement.closing || 0);
      for (const row of statement.rows) {
        // Dividing a row among categories may neither lose nor add a paisa. A row that is missing
        // from the shares counts as 0 and fails unless it has no amount.
        const divided = [...(shares.get(row)?.values() ?? [])].reduce((sum, amount) => sum + amount, 0);
        expect(divided).toBe(row.debit + row.credit);
      }
      const used = [...settledOpening.values()].reduce((sum, amount) => sum + amount, 0);
      // No more of the opening can be used up than there was, whichever side it stood on.
      expect(used).toBeLessThanOrEqual(Math.abs(statement.opening));
      expectNoIdleMoney(statement, shares, settledOpening, side);
    }
  }
}

/** Nothing is owed in any category while money that could settle it stands as an advance. */
function expectNoIdleMoney<Row extends { debit: number; credit: number }>(
  { opening, rows }: { opening: number; rows: readonly Row[] },
  shares: ReadonlyMap<Row, Shares>,
  settledOpening: Shares,
  side: OwedSide,
): void {
  // From here on, positive means owed and negative means paid ahead, for either side.
  const sign = side === 'debit' ? 1 : -1;
  // The opening starts under the key that the advance is read from at the end, as it has no
  // category yet.
  const open = new Map([['', sign * opening]]);
  const add = (category: string, amount: number) => open.set(category, (open.get(category) ?? 0) + amount);
  for (const row of rows) {
    // On the debit side debits add to what is owed and credits take from it; on the credit side it
    // is the reverse.
    const direction = row.debit ? sign : -sign;
    for (const [category, amount] of shares.get(row) ?? []) add(category, direction * amount);
  }
  // These parts were settled out of the opening, or settled it.
  const from = sign * opening < 0 ? -1 : 1;
  // Each part moves between the opening and its category, leaving the sum of all unchanged. With
  // an advance of 10000 in the opening and 4000 of it used for a category, that category goes down
  // by 4000 and the opening from -10000 to -6000.
  for (const [category, amount] of settledOpening) {
    add(category, from * amount);
    add('', -from * amount);
  }
  const advance = -(open.get('') ?? 0);
  // Only a remaining advance makes a demand: then no category may still be above zero. Without
  // one, open amounts are allowed.
  if (advance > 0) expect(Math.max(...open.values())).toBeLessThanOrEqual(0);
}

function expectReportsToAgree(database: BooksDatabase, period: Period): void {
  // Signed balances in rupees, as the ledger reports give them, so they can be compared without
  // conversion.
  const balances = new Map(
    readTrialBalance(database, period).map(entry => [
      entry.account_id,
      entry.closing_balance * (entry.closing_balance_is_credit ? -1 : 1),
    ]),
  );
  expectLedgerReportsToAgree(database, period, balances);
  expectMoneyBooksToAgree(database, period);
  expectDiscountsToAgree(database, period);

  // stockPeriod counts in thousandths and the statement in whole units: 2500 there is 2.5 here.
  const stock = new Map(stockPeriod(database, period).map(row => [row.item, row.closing / 1000]));
  for (const row of stockRows(database, period, { include_zero: true, group_by: 'company' })) {
    expect(row.closing_stock).toBe(stock.get(row.item_id) ?? 0);
    expect(row.total - row.outward).toBeCloseTo(row.closing_stock, 9);
    // Items are struck off as the statement names them, so whatever is left at the end is stock
    // that the statement forgot.
    stock.delete(row.item_id);
  }
  expect([...stock]).toEqual([]);
}

/**
 * Both discounts of a bill are its discount, and those of returns count against them. What it came to before these is
 * the same on the bill and in the reports.
 */
function expectDiscountsToAgree(database: BooksDatabase, period: Period): void {
  // The discount of a return is negated here to match its sign in the report. All invoices are
  // read, whatever their date, as the report picks the ones to look up.
  const bills = new Map(
    tuples<[id: string, paise: number]>(
      database,
      `SELECT id, iif(invoice_type IN ('SR', 'PR'), -discount_amount, discount_amount) FROM invoice_master`,
    ),
  );
  for (const party_type of ['customer', 'supplier'] as const) {
    for (const row of extraDiscounts(database, period, { party_type })) {
      // Both parts are added in rupees first and rounded once, so that two halves of a paisa are
      // not each rounded up.
      const paise = Math.round(100 * (row.discount_amount + row.extra_discount));
      expect(paise).toBe(bills.get(row.invoice_id));
    }
  }
  // The register is read for these two types alone, which is why the loop below asks for customers
  // only.
  const types = ['SIN', 'SR'] as const;
  const listed = recordsOfDays<RatedDocumentRow>(
    readWritten(documentRegister(database, { period, types, withRates: true })),
  );
  const registered = new Map(
    listed.map(({ id, rates }) => [id, rates.reduce((sum, { gross }) => sum + gross, 0)]),
  );
  for (const row of extraDiscounts(database, period, { party_type: 'customer' })) {
    const { gross_amount, items } = readInvoice(database, row.invoice_id);
    expect(registered.get(row.invoice_id)).toBeCloseTo(gross_amount, 4);
    // The report's gross amount covers goods alone, so lines of other kinds are left out of the
    // sum. Its sign is dropped because the lines of the saved invoice are compared as positive
    // amounts.
    const goods = items.filter(({ line_type }) => line_type === 'ITEM');
    expect(Math.abs(row.gross_amount)).toBeCloseTo(
      goods.reduce((sum, line) => sum + line.gross_amount, 0),
      4,
    );
  }
}

/** Each way of telling a ledger ends at the balance of the trial balance. */
function expectLedgerReportsToAgree(
  database: BooksDatabase,
  period: Period,
  balances: ReadonlyMap<string, number>,
): void {
  const ids = accountsOf(database).map(account => account.id);
  const { accounts, entries } = multiLedger(database, period, ids);
  expect(accounts).toHaveLength(ids.length);
  // Later entries overwrite earlier ones, so the map ends with the last entry of each account.
  // This relies on an account's entries being listed in running order.
  const last = new Map(entries.map(entry => [entry.account_id, entry]));
  for (const { account_id: account, closing_balance, closing_balance_is_credit } of accounts) {
    const closing = {
      running_balance: closing_balance,
      running_balance_is_credit: closing_balance_is_credit,
    };
    expect(closing_balance * (closing_balance_is_credit ? -1 : 1) || 0).toBe(balances.get(account) ?? 0);
    // An account without entries has no last one, and its closing takes that place.
    expect(last.get(account) ?? closing).toMatchObject(closing);
    expect(salesLedger(database, period, account).entries.at(-1) ?? closing).toMatchObject(closing);
    const ledger = accountLedger(database, period, { account, include_zero_entries: true });
    expect(ledger.at(-1)?.running_total).toBe(balances.get(account) ?? 0);
    // The last two rows carry the same running total, so the row that ends the ledger adds nothing
    // to the one before it.
    expect(ledger.at(-2)?.running_total).toBe(ledger.at(-1)?.running_total);
  }
}

/** Statements are of one piece, and differ by nothing but what the opening balances do. */
function expectFinalAccountsToAgree(database: BooksDatabase, day: string, tax_mode: TaxMode): void {
  const choice = { as_on_date: day, tax_mode };
  const difference = (lines: readonly { debit: number; credit: number }[]) =>
    lines.reduce((sum, { debit, credit }) => sum + paise(debit) - paise(credit), 0);
  const sheet = balanceSheet(database, choice);
  const entries = readTrialBalance(database, { start: yearBounds(database).start, end: day });
  const openings = unbalancedDocuments(database, { start: day, end: day });
  // Either no document is out of balance or exactly one is, the opening balances. Their difference
  // is all that the sheet may be out by.
  expect(openings.map(({ voucher_type }) => voucher_type)).toEqual(openings.length ? ['OB'] : []);
  expect(difference(sheet.entries)).toBe(difference(openings));

  // A party is counted by the side its balance stands on, not by its type alone: a supplier in
  // debit belongs to the debtors.
  for (const [kind, types, isCredit] of [
    ['trade_debtors', ['Customer', 'Supplier', 'Customer - Supplier'], false],
    ['trade_creditors', ['Customer', 'Supplier', 'Customer - Supplier'], true],
    ['other_debtors', ['Farmer'], false],
    ['other_creditors', ['Farmer'], true],
  ] as const) {
    const total = sheet.entries.find(entry => entry.kind === kind);
    const parties = entries.filter(
      ({ account_type, closing_balance_is_credit }) =>
        types.some(type => type === account_type) && closing_balance_is_credit === isCredit,
    );
    const balances = parties.reduce((sum, { closing_balance }) => sum + paise(closing_balance), 0);
    // Debit and credit are added because the line is compared by size; its kind already tells the
    // side. A missing line counts as 0, which is right only if no party has such a balance.
    expect(paise((total?.debit ?? 0) + (total?.credit ?? 0))).toBe(balances);
  }

  const trading = tradingAccount(database, choice);
  const result = profitAndLoss(database, choice);
  expect(difference(trading.entries)).toBe(0);
  const gross = trading.entries.find(({ kind }) => kind === 'gross_profit' || kind === 'gross_loss');
  // A gross profit stands on the debit side of the trading account, where it evens out the two
  // sides. There is no fallback to 0, so the line has to be present.
  expect([gross?.debit, gross?.credit]).toEqual([result.gross_profit, result.gross_loss]);
  const net = sheet.entries.find(({ kind }) => kind === 'net_result');
  // In the balance sheet the sides are the other way round, with a net profit on the credit side.
  // Here a missing line is read as no result.
  expect([net?.credit ?? 0, net?.debit ?? 0]).toEqual([result.net_profit, result.net_loss]);

  const valuation = closingStockValuation(database, { ...choice, method: 'purchase_layers' });
  const stock = valuation.reduce((sum, item) => sum + paise(item.valuation), 0);
  expect([sheet.closing_stock, trading.closing_stock].map(paise)).toEqual([stock, stock]);

  // The grouped sheet is compared only in the tax mode that the books' own stock basis uses; for
  // the other mode the checks end here.
  if (tax_mode !== stockBasis(database)) return;
  const { account_entries, group_entries, schedule_entries } = groupedBalanceSheet(database, choice);
  const totals = [sheet.entries, account_entries, group_entries, schedule_entries].map(lines => [
    lines.reduce((sum, line) => sum + paise(line.debit), 0),
    lines.reduce((sum, line) => sum + paise(line.credit), 0),
  ]);
  // Each list, however finely it is divided, must have the debit and credit totals of the plain
  // sheet.
  expect(totals).toEqual(totals.map(() => totals[0]));
}

function expectStockToAgree(database: BooksDatabase, year: Period, day: string): void {
  for (const { batches, quantity_on_hand } of itemsOf(database)) {
    // Batches are rounded to thousandths one by one, so that the sum is made of whole numbers and
    // can be compared exactly.
    const held = batches.reduce((sum, batch) => sum + Math.round(batch.closing_stock * 1000), 0);
    expect(held).toBe(Math.round(quantity_on_hand * 1000));
  }
  const onHand = new Map(itemsOf(database).map(item => [item.id, Math.round(item.quantity_on_hand * 1000)]));
  for (const by of ['item', 'batch', 'party'] as const) {
    const totals = new Map<string, number>();
    for (const row of stockPeriod(database, year, by)) {
      // Leakage goes out like a sale: 10000 at the start, 5000 bought, 3000 sold and 500 leaked
      // leave 11500.
      const moved = row.purchases + row.sales_returns - row.sales - row.purchase_returns - row.leakage;
      expect(row.closing).toBe(row.opening + moved);
      // By batch or party an item has several rows, and only their sum can match the stock on
      // hand.
      totals.set(row.item, (totals.get(row.item) ?? 0) + row.closing);
    }
    for (const [item, quantity] of onHand) expect(totals.get(item) ?? 0).toBe(quantity);
  }

  const [before, after] = split(year, day).map(part => stockPeriod(database, part));
  const closing = new Map(before?.map(row => [row.item, row.closing]));
  for (const row of after ?? []) expect(row.opening).toBe(closing.get(row.item) ?? 0);
  const days = stockPeriod(database, year, 'day');
  // The last day of each item wins, which needs the rows in the order of their dates. Items that
  // have no day in the year are not in the map and are not checked here.
  const last = new Map(days.map(row => [row.item, row.closing]));
  for (const [item, quantity] of last) expect(quantity).toBe(onHand.get(item));
}

/** Godowns and the stock in none make up an item's stock, and so do its two pools and the stock in neither. */
function expectPlacesToAgree(database: BooksDatabase, period: Period): void {
  // Zero sums are dropped and the rest sorted by item, so that lists which differ only in empty
  // rows or in order still compare as equal.
  const byItem = (rows: { item: string; quantity: number }[]) => {
    const sums = new Map<string, number>();
    for (const { item, quantity } of rows) sums.set(item, (sums.get(item) ?? 0) + quantity);
    return [...sums].filter(([, quantity]) => quantity !== 0).sort(([a], [b]) => (a < b ? -1 : 1));
  };
  const stock = stockPeriod(database, period);
  const closing = byItem(stock.map(({ item, closing: quantity }) => ({ item, quantity })));
  const opening = byItem(stock.map(({ item, opening: quantity }) => ({ item, quantity })));
  // No end date is given to the godowns, so the period has to run to the end of the year for this
  // to hold.
  expect(byItem(godownBalances(database))).toEqual(closing);
  expect(byItem(godownBalances(database, { before: period.start }))).toEqual(opening);

  const pools = poolPeriod(
    database,
    period,
    stock.map(({ item }) => item),
  );
  for (const row of pools) {
    // Transfers move goods between the pools, so they count for a single pool but must cancel out
    // in the item totals below.
    expect(row.closing).toBe(row.opening + row.inward + row.transferIn - row.outward - row.transferOut);
  }
  expect(byItem(pools.map(({ item, closing: quantity }) => ({ item, quantity })))).toEqual(closing);
  expect(byItem(pools.map(({ item, opening: quantity }) => ({ item, quantity })))).toEqual(opening);
}

/** What the lines of bills say, against the totals of their bills and against the journal of goods. */
function expectLinesToAgree(database: BooksDatabase, year: Period): void {
  // A LESS line is subtracted whether it was stored as 20 or as -20: both give -20.
  const net = `sum(iif(line_type = 'LESS', -abs(net_amount), net_amount)) AS net`;
  const lines = billLines(
    database,
    { types: INVOICE_TYPES, period: year },
    `invoice, ${net}`,
    'GROUP BY invoice',
  );
  const totals = rows(database, 'SELECT id AS invoice, net_amount AS net FROM invoice_master ORDER BY id');
  // The lists are compared by position, so both must come in the order of invoice ids. The totals
  // have no date limit, so a bill dated outside the year, or one without lines, would fail here.
  expect(lines).toEqual(totals);

  // Goods can also move without a bill, and stockPeriod counts those too. They are added to the
  // billed units as sizes without sign, and total() gives 0 where there are none.
  const unbilled = database.prepare(
    'SELECT total(abs(quantity)) FROM stock_moves WHERE item = ? AND kind = ? AND invoice IS NULL',
  );
  const moved = new Map(stockPeriod(database, year).map(row => [row.item, row]));
  for (const [type, kind] of [
    ['SIN', 'sales'],
    ['PIN', 'purchases'],
  ] as const) {
    const billed = billLines<{ item: string; units: number }>(
      database,
      { types: [type], period: year },
      'product_id AS item, sum(units) AS units',
      "AND product_id IS NOT NULL AND line_type = 'ITEM' GROUP BY product_id",
    );
    for (const { item, units } of billed) {
      expect(units + Number(unbilled.pluck().get(item, kind))).toBe(moved.get(item)?.[kind]);
    }
  }
}

/** The year up to a day, and from the next one on. */
function split(year: Period, day: string): [Period, Period] {
  // A bare date is parsed as UTC and written back as UTC, so neither the time zone nor a clock
  // change can shift the day. Month ends carry over: after 28 February of a leap year comes the
  // 29th. For the last day of the year the second part starts after its own end.
  const next = new Date(Date.parse(day) + 86_400_000).toISOString().slice(0, 10);
  return [
    { start: year.start, end: day },
    { start: next, end: year.end },
  ];
}
