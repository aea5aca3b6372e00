/*
 * Turns the reads that the areas declare into addresses that can be requested from the given
 * books. `readAddresses` looks up two parties and an item once, then goes through the reads in the
 * order of `AREAS`, taking what `NEEDS` holds for a path and defaults for the rest. The key in
 * `NEEDS` is the endpoint's full path, with its parameter and any `?report=` or `?variant=` part,
 * so a changed path loses its entry and falls back to the defaults. The database is queried for
 * records but not changed.
 */
import { type BooksDatabase, value, values } from '@zarvo/service/database';
import { AREAS } from '../src/areas';

/**
 * The period that a read gets when `NEEDS` gives it no query of its own. An entry with a query
 * replaces this whole text, so it has to include the period again if the read wants one.
 */
const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';

/**
 * A day within the period above, for reads that take a single date in place of a start and an end.
 */
const AS_ON = 'as_on_date=2025-12-31';

/** What an address needs beside its path and a period; a new read that can't do without joins here. */
const NEEDS: Record<string, { query?: string; id?: string }> = {
  '/api/zarvo/accounts/:id': { id: 'SELECT min(id) FROM accounts_master' },
  '/api/zarvo/reports/ledger': { query: `${YEAR}&account=@account` },
  '/api/zarvo/financial-reports/multi-ledger': { query: `${YEAR}&accounts=@account,@other` },
  '/api/zarvo/financial-reports/category-wise-ledger': { query: `${YEAR}&account=@account&category=1` },
  '/api/zarvo/financial-reports/sales-ledger': { query: `${YEAR}&account=@account` },
  '/api/zarvo/special-reports/account-summary': { query: `${YEAR}&account=@account` },
  '/api/zarvo/special-reports/creditors-debtors-statement': { query: AS_ON },
  '/api/zarvo/special-reports/bill-ageing': { query: AS_ON },
  '/api/zarvo/special-reports/extended?report=cash-discount': {
    query: `${YEAR}&kind=customer&accounts=["@account"]&buckets=30,60,90,120&discounts=4,3,2,1,0`,
  },
  '/api/zarvo/special-reports/extended?report=purchase-due-dates': { query: `${YEAR}&view=due-date` },
  '/api/zarvo/financial-reports/receipts-payments': { query: `${YEAR}&direction=receipt` },
  '/api/zarvo/account-merge': { query: 'remove=@account&keep=@other' },
  '/api/zarvo/received-bill': { query: 'account=@account&product=@item&date=2025-09-12' },
  '/api/zarvo/return-bill-lines': { query: 'type=SR&account=@account' },
  '/api/zarvo/items/:id/price-history': { id: 'SELECT min(item) FROM stock_moves', query: 'kind=sale' },
  '/api/zarvo/reference-options': { query: 'kind=narration' },
  '/api/zarvo/stock-groups/:id': { id: 'SELECT min(id) FROM stock_groups' },
  '/api/zarvo/print-fonts/:id': { id: "SELECT 'narrow'" },
  '/api/zarvo/invoice/:id': { id: "SELECT min(id) FROM invoice_master WHERE invoice_type = 'SIN'" },
  '/api/zarvo/invoice/:id/returns': { id: "SELECT min(id) FROM invoice_master WHERE invoice_type = 'SIN'" },
  '/api/zarvo/special-reports/rate-difference/bills/:id': {
    id: "SELECT min(id) FROM invoice_master WHERE invoice_type = 'SIN'",
  },
  '/api/zarvo/reports/gst-return-register': { query: `return_type=gstr1&${YEAR}` },
  '/api/zarvo/reports/gst-return-register/lines': { query: `return_type=gstr1&${YEAR}` },
  '/api/zarvo/reports/gstr-1': { query: 'month=07&year=2025' },
  '/api/zarvo/reports/gstr-1/remarks': { query: 'month=07&year=2025' },
  '/api/zarvo/reports/gst-transaction-details': { query: `invoice_type=SR&${YEAR}` },
  '/api/zarvo/reports/tds-tcs': { query: `direction=S&${YEAR}` },
  '/api/zarvo/request-log': { query: 'from=2025-04-01T00:00:00.000Z&to=2026-04-01T00:00:00.000Z' },
  '/api/zarvo/print-settings/preview/:sample': { id: "SELECT 'bill'" },
  '/api/zarvo/items/:id/bill-count': { id: 'SELECT min(item) FROM stock_moves' },
  '/api/zarvo/items/:id/alternatives': { id: 'SELECT min(item) FROM stock_moves' },
  '/api/zarvo/items/:id/opening-lots': { id: 'SELECT min(item) FROM stock_moves' },
  '/api/zarvo/invoice/print-view/*ids': {
    id: "SELECT min(id) FROM invoice_master WHERE invoice_type = 'SIN'",
  },
  '/api/zarvo/invoice/print-view/voucher/*ids': {
    id: 'SELECT min(id) FROM journal_master WHERE invoice IS NULL',
  },
  '/api/collections/:collection/records': { id: "SELECT 'document_series'" },
  '/api/zarvo/financial-reports/trading-account': { query: AS_ON },
  '/api/zarvo/financial-reports/profit-and-loss': { query: AS_ON },
  '/api/zarvo/financial-reports/balance-sheet': { query: `${AS_ON}&tax_mode=exclusive` },
  '/api/zarvo/financial-reports/balance-sheet-grouped': { query: AS_ON },
  '/api/zarvo/stock-reports/stock-board': { query: 'as_of=2025-12-31' },
  '/api/zarvo/stock-reports/ledger': { query: `${YEAR}&item=@item` },
  '/api/zarvo/stock-reports/bill-lines': { query: `${YEAR}&kind=purchases` },
  '/api/zarvo/stock-reports/extended?variant=batch_sales': { query: `${YEAR}&item=@item` },
  '/api/zarvo/stock-reports/extended?variant=dealer': { query: `${YEAR}&invoice_type=PIN` },
  '/api/zarvo/stock-reports/extended?variant=rate_verification': { query: `${YEAR}&invoice_type=SIN` },
  '/api/zarvo/stock-reports/extended?variant=daily_trade': {
    query: `${YEAR}&invoice_type=SIN&format=specialist`,
  },
  '/api/zarvo/stock-reports/closing-stock-valuation': { query: `${AS_ON}&method=purchase_layers` },
  '/api/zarvo/accounting-vouchers/:id': { id: 'SELECT min(id) FROM journal_master WHERE invoice IS NULL' },
  '/api/zarvo/accounting-vouchers/entry/:entry': { id: 'SELECT min(id) FROM ledger' },
  '/api/zarvo/stock-pools/sources': { query: 'product=@item' },
  '/api/zarvo/stock-reports/godown': { query: 'as_on_date=2025-10-01' },
  '/api/zarvo/stock-reports/fertilizer-pools': { query: `${YEAR}&channel=retail&unit=units&order_by=page` },
  '/api/zarvo/financial-reports/interest-report': {
    query: `${YEAR}&method=multiple&debit_rate=12&debit_basis=360`,
  },
  '/api/zarvo/financial-reports/consolidated-outstanding-interest': { query: `${YEAR}&rate=12&basis=360` },
  '/api/zarvo/special-reports/extended?report=outstanding-interest': {
    query: `${YEAR}&rate=12&days_basis=360`,
  },
  '/api/zarvo/special-reports/pending-delivery-notes': { query: `${YEAR}&business_purpose=purchase` },
  '/api/zarvo/analytical-reports/party-product-analysis?report=party_product': {
    query: `${YEAR}&kind=sales&accounts=@account`,
  },
  '/api/zarvo/analytical-reports/party-product-analysis?report=product_party': {
    query: `${YEAR}&kind=sales&products=@item`,
  },
  '/api/zarvo/analytical-reports/party-product-analysis?report=price_analysis': {
    query: `${YEAR}&kind=sales`,
  },
  '/api/zarvo/analytical-reports/party-product-analysis?report=group_turnover': {
    query: `${YEAR}&kind=sales`,
  },
  '/api/zarvo/analytical-reports/product-analysis': { query: `${YEAR}&type=PIN` },
  '/api/zarvo/special-reports/extended?report=rate-difference': { query: `${YEAR}&accounts=["@account"]` },
};

/** An address for each read of the engine, about records that these books have. */
export function readAddresses(database: BooksDatabase): string[] {
  // Taking them from invoices means that the reports asked for have something to show. DISTINCT
  // makes the first two differ, which the merge needs for the account to remove and the one to
  // keep, and the order gives the same addresses for the same books. Books with fewer than two
  // such parties would put the word `undefined` into an address.
  const accounts = values(
    database,
    'SELECT DISTINCT party_account FROM invoice_master WHERE party_account IS NOT NULL ORDER BY party_account',
  );
  // Comes from the stock moves and not from a list of items, so the item has a history for the
  // stock reports to go through.
  const item = String(value(database, 'SELECT min(item) FROM stock_moves'));
  // A workbook holds the time at which it was written.
  const reads = AREAS.flatMap(area => area.reads ?? []).filter(
    ({ endpoint }) => !endpoint.path.includes('/excel/'),
  );
  return reads.map(({ endpoint: { path } }) => {
    // The two defaults apply separately: an entry with just an `id` still gets the year as its
    // query, and one with just a `query` gets the id 1. An `id` is a SELECT, not a value, so it
    // can find a record in whichever books are passed in; `SELECT '1'` and `SELECT 'bill'` merely
    // return their text.
    const { query = YEAR, id = "SELECT '1'" } = NEEDS[path] ?? {};
    const wanted = query
      .replace('@account', String(accounts[0]))
      .replace('@other', String(accounts[1]))
      .replace('@item', item);
    // The pattern matches a parameter with a colon as well as one with a star, and fills the first
    // in the path: `/invoice/:id/returns` with the id 7 becomes `/invoice/7/returns`. The SELECT
    // runs even for a path without a parameter, where its result goes unused. A path that already
    // has a question mark gets the query after `&`, so `extended?report=purchase-due-dates` goes
    // on with `&start_date=2025-04-01`.
    return `${path.replace(/[:*]\w+/, String(value(database, id)))}${path.includes('?') ? '&' : '?'}${wanted}`;
  });
}
