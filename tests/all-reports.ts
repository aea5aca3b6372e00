/*
 * Lists report addresses with placeholders and fills them with records found in the given books,
 * so no id has to be written down here. `addressOf` looks up each placeholder in `RECORDS`, runs
 * its query and puts the encoded result into the address. `accountOf` reads the placeholder of the
 * account from the same entry and nests the same query in one for the name, so address and name
 * speak of one account as long as the books don't change between the calls. Results aren't kept:
 * each call asks the database again. `signOf` needs no books and goes by `isForm` alone.
 */
import { type BooksDatabase, value } from '@zarvo/service/database';

// Every report of the menu's catalogue with choices that show something.

export interface OpenedReport {
  /** Its address below the application's; `@customer`, `@group` and the like stand for such a record of the sample. */
  at: string;
  /** What the title on paper begins with. */
  paper: string;
  /** Whether the report's lines can't be marked. */
  unmarked?: boolean;
  /** Whether it is a text with blanks to fill in, which has neither a list nor a workbook. */
  isForm?: boolean;
}

export const REPORTS: OpenedReport[] = [
  { at: '/reports/financial-reports/trial-balance', paper: 'TRIAL BALANCE' },
  { at: '/reports/financial-reports/trial-balance?option=detailed&group=', paper: 'TRIAL BALANCE' },
  { at: '/reports/financial-reports/ledger?account=@customer', paper: 'LEDGER', unmarked: true },
  { at: '/reports/financial-reports/account-copy?account=@customer', paper: 'A/c STATEMENT', unmarked: true },
  { at: '/reports/financial-reports/multi-ledger?accounts=@customer', paper: 'LEDGER', unmarked: true },
  {
    at: '/reports/financial-reports/category-wise-ledger?account=@customer&category=@category',
    paper: 'A/c STATEMENT',
    unmarked: true,
  },
  { at: '/reports/financial-reports/sales-ledger?account=@sales', paper: 'LEDGER', unmarked: true },
  {
    at: '/reports/financial-reports/account-position?account=@customer',
    paper: 'A/C STATUS',
    unmarked: true,
  },
  {
    at: '/reports/special-reports/account-summary?account=@customer',
    paper: 'CUSTOMER/SUPPLIER A/C SUMMARY',
    unmarked: true,
  },
  {
    at: '/reports/financial-reports/interest-report?account=@customer',
    paper: 'INTEREST DETAILS STATEMENT',
    unmarked: true,
  },
  {
    at: '/reports/financial-reports/consolidated-ledger?setup=true',
    paper: 'A/c STATEMENT',
    unmarked: true,
  },
  {
    at: '/reports/financial-reports/consolidated-interest',
    paper: 'INTEREST DETAILS STATEMENT',
    unmarked: true,
  },
  {
    at: '/reports/financial-reports/consolidated-outstanding-interest',
    paper: 'CUSTOMERS OUTSTANDING WITH INTEREST',
    unmarked: true,
  },
  { at: '/reports/special-reports/outstanding-interest', paper: 'CUSTOMERS OUTSTANDING WITH INTEREST' },
  { at: '/reports/special-reports/account-confirmation', paper: 'ACCOUNT CONFIRMATION' },
  { at: '/reports/special-reports/customer-outstanding-statement', paper: 'CUSTOMERS OUTSTANDING St.' },
  { at: '/reports/special-reports/supplier-outstanding-statement', paper: 'SUPPLIERS OUTSTANDING St.' },
  { at: '/reports/special-reports/outstanding-representative', paper: 'CUSTOMER OUTSTANDING STATEMENT' },
  { at: '/reports/special-reports/outstanding-category', paper: '[ CATEGORY WISE OUT-STANDING ]' },
  { at: '/reports/special-reports/outstanding-detailed', paper: 'DETAILED CUSTOMERS OUTSTANDING St.' },
  {
    at: '/reports/special-reports/outstanding-detailed?view=monthly',
    paper: 'MONTH WISE SUMMARY [OUTSTANDING]',
    unmarked: true,
  },
  { at: '/reports/special-reports/outstanding-account-group', paper: 'OUTSTANDING STATEMENT' },
  { at: '/reports/special-reports/creditors-debtors-statement?balance=debit', paper: 'DEBTORS STATEMENT' },
  { at: '/reports/special-reports/book-debits', paper: 'BOOK DEBITS STATEMENT' },
  { at: '/reports/special-reports/bill-ageing', paper: 'CUSTOMER BILLS AGEING STATEMENT' },
  {
    at: '/reports/special-reports/cash-discount?account=@dealer',
    paper: 'CUSTOMER C.D. STATEMENT',
    unmarked: true,
  },
  { at: '/reports/special-reports/purchase-due-dates?account=@supplier', paper: 'PURCHASE DUE DATES' },
  { at: '/reports/special-reports/customer-list?order=area', paper: 'CUSTOMERS LIST' },
  { at: '/reports/special-reports/seed-stock', paper: 'SEED STOCK REPORT' },
  { at: '/reports/financial-reports/trading-account', paper: 'TRADING A/c', unmarked: true },
  { at: '/reports/financial-reports/profit-and-loss', paper: 'PROFIT &amp; LOSS STATEMENT', unmarked: true },
  { at: '/reports/financial-reports/balance-sheet', paper: 'BALANCE SHEET', unmarked: true },
  {
    at: '/reports/financial-reports/balance-sheet-grouped?view=schedules',
    paper: 'BALANCE SHEET',
    unmarked: true,
  },
  {
    at: '/reports/financial-reports/unbalanced-documents',
    paper: 'TRIAL BALANCE DIFFERENCES',
    unmarked: true,
  },
  {
    at: '/reports/financial-reports/einvoice-excluded?start_date=2025-04-01&end_date=2026-03-31',
    paper: 'GST - E-INVOICE',
  },
  { at: '/reports/stock-reports/godown-stock', paper: 'GODOWN - STOCK BOARD', unmarked: true },
  {
    at: '/reports/stock-reports/fertilizer-pools?order_by=page',
    paper: 'STOCK DAILY MOVEMENT STATEMENT',
    unmarked: true,
  },
  { at: '/reports/special-reports/pending-delivery-notes', paper: 'PENDING DC STATEMENT' },
  { at: '/reports/special-reports/rate-difference?party=@customer', paper: 'RATE DIFFERENCE STATEMENT' },
  { at: '/stock/adjustments', paper: 'DAMAGES / BREAKS', unmarked: true },
  { at: '/stock/goods-movements', paper: 'GOODS IN / OUT (D.C.)', unmarked: true },
  { at: '/reports/stock-reports/ledger?item=@item', paper: 'STOCK REGISTER', unmarked: true },
  { at: '/reports/stock-reports/stock-statement', paper: 'STOCK STATEMENT' },
  {
    at: '/reports/stock-reports/stock-statement?group=technical&unit=bulk',
    paper: 'STOCK STATEMENT',
  },
  {
    at: '/reports/stock-reports/group-statement',
    paper: 'GROUP WISE STOCK STATEMENT',
    unmarked: true,
  },
  { at: '/reports/stock-reports/daily-movement', paper: 'STOCK DAILY MOVEMENT STATEMENT' },
  {
    at: '/reports/special-reports/daily-stock-statement?order=company',
    paper: 'SALES &amp; STOCK STATEMENT',
  },
  { at: '/reports/stock-reports/packing-stock?order=technical', paper: 'PACK WISE STOCK STATEMENT' },
  { at: '/reports/stock-reports/stock-values', paper: 'STOCK STATEMENT' },
  { at: '/reports/special-reports/near-expiry-stocks', paper: 'STOCKS - NEAR EXPIRY' },
  { at: '/reports/stock-reports/bank-stock', paper: 'BANK STOCK STATEMENT' },
  { at: '/reports/stock-reports/bank-stock?report=old', paper: 'BANK STOCK STATEMENT' },
  { at: '/reports/stock-reports/stock-with-source', paper: 'STOCK STATEMENT WITH SOURCE' },
  {
    at: '/reports/analytical-reports/product-group-sales?group=@group',
    paper: 'PRODUCT GROUP WISE SALES ANALYSIS',
  },
  {
    at: '/reports/analytical-reports/product-group-purchases?group=@group',
    paper: 'PRODUCT GROUP WISE PURCHASES ANALYSIS',
  },
  {
    at: '/reports/stock-reports/net-purchases',
    paper: 'NET PURCHASES - GROUP WISE',
    unmarked: true,
  },
  { at: '/reports/stock-reports/tech-stock-statement', paper: 'STOCK STATEMENT' },
  { at: '/reports/stock-reports/stock-board?order=company', paper: 'STOCK - BOARD' },
  { at: '/reports/stock-reports/closing-stock-statement', paper: 'CLOSING STOCK STATEMENT' },
  { at: '/reports/stock-reports/closing-stock-valuation', paper: 'CLOSING STOCK STATEMENT' },
  { at: '/reports/stock-reports/batch-wise-stock', paper: 'BATCH WISE STOCKS' },
  { at: '/reports/stock-reports/form-x', paper: 'FORM-X', unmarked: true, isForm: true },
  { at: '/reports/stock-reports/appendix-b', paper: 'APPENDIX-B' },
  { at: '/reports/stock-reports/form-n', paper: 'F O R M - N' },
  { at: '/reports/stock-reports/retail-register?order=company', paper: 'STOCK REGISTER' },
  { at: '/reports/stock-reports/fertiliser-retail-register', paper: 'Retail Stock Register', unmarked: true },
  {
    at: '/reports/stock-reports/fertilizer-register?category=all',
    paper: 'FERTILIZER STOCK &amp; SALES REGISTER',
  },
  { at: '/reports/stock-reports/department-stock', paper: 'STOCK REPORT' },
  { at: '/reports/stock-reports/fertilizer-stock', paper: 'FERTILISERS STOCK STATEMENT' },
  { at: '/reports/gst-reports/gstr-1', paper: '[ GST - GSTR 1 ]' },
  { at: '/reports/gst-reports/gstr-1?view=b2cs-details', paper: '[ GST - GSTR 1 ]' },
  { at: '/reports/gst-reports/gstr-2?view=summary', paper: '[ GST PURCHASES - SUMMARY ]' },
  { at: '/reports/gst-reports/gstr-3b', paper: 'G S T  -  [GSTR-3B]', unmarked: true },
  { at: '/reports/gst-reports/hsn-stock?group=hsn', paper: '[ HSN - STOCK DETAILS ]' },
  { at: '/reports/gst-reports/sales-purchase-details', paper: 'GST SALES DETAILS' },
  { at: '/reports/gst-reports/tds-tcs?rate=1', paper: 'CUSTOMER / SUPPLIER WISE TURN-OVERS' },
  { at: '/reports/financial-reports/gst-sale-purchase-summary', paper: 'G S T', unmarked: true },
  { at: '/reports/financial-reports/invoice-series-status', paper: 'GST - SALE INVOICE DOC. NUMBERS' },
  { at: '/reports/financial-reports/cash-book', paper: 'CASH BOOK', unmarked: true },
  { at: '/reports/financial-reports/bank-book?account=@bank&sort=-debit', paper: 'LEDGER', unmarked: true },
  { at: '/reports/financial-reports/ledger?account=@bank', paper: 'LEDGER', unmarked: true },
  { at: '/reports/financial-reports/four-column-day-book', paper: 'DAY BOOK', unmarked: true },
  { at: '/reports/financial-reports/day-book?hide=["narration"]', paper: 'DAY BOOK', unmarked: true },
  { at: '/reports/financial-reports/bills-day-book', paper: 'BILLS DAY BOOK', unmarked: true },
  { at: '/reports/financial-reports/journal-book', paper: 'JOURNAL VOUCHERS', unmarked: true },
  {
    at: '/reports/financial-reports/cash-balance-breakup?view=month',
    paper: 'MONTH WISE CASH BALANCE BREAKUP',
    unmarked: true,
  },
  { at: '/reports/financial-reports/receipts-payments', paper: 'RECEIPTS STATEMENT' },
  { at: '/stock/price-list', paper: 'COMPANY PRICE LIST' },
  { at: '/stock/product-list', paper: 'PRODUCTS LIST' },
  { at: '/stock/product-list?show=both&order=company', paper: 'PRODUCTS LIST' },
  { at: '/reports/stock-reports/sales-statement', paper: 'PRODUCT WISE SALES STATEMENT', unmarked: true },
  {
    at: '/reports/stock-reports/purchase-statement?group=manufacturer&summary=false',
    paper: 'PRODUCT WISE PURCHASE STATEMENT',
  },
  { at: '/reports/stock-reports/sales-returns-statement?match=Dealer', paper: 'SALES RETURN STATEMENT' },
  { at: '/reports/stock-reports/purchase-returns-statement', paper: 'PURCHASE RETURN STATEMENT' },
  {
    at: '/reports/stock-reports/account-wise-stock-movement?account=@customer&summary=false',
    paper: 'ACCOUNT WISE STOCK MOVEMENT',
  },
  { at: '/reports/stock-reports/batch-sales?item=@item', paper: 'BATCH NUMBER WISE SALES' },
  { at: '/reports/stock-reports/dealer-purchases-sales', paper: 'PARTY WISE PURCHASES' },
  { at: '/reports/stock-reports/rate-verification', paper: 'RATE VERIFICATION STATEMENT' },
  { at: '/reports/stock-reports/sale-ara', paper: 'SALE ARA' },
  { at: '/reports/special-reports/sales-register', paper: 'SALES REGISTER [PRODUCT WISE]' },
  { at: '/reports/special-reports/purchase-register', paper: 'PURCHASE REGISTER [PRODUCT WISE]' },
  { at: '/reports/special-reports/representative-sales?units=ltkg', paper: 'REP. WISE SALES ANALYSIS' },
  { at: '/reports/analytical-reports/extra-discounts', paper: 'INVOICES - EXTRA DISCOUNTS' },
  {
    at: '/reports/analytical-reports/customer-vs-product-sales?party=@customer',
    paper: 'CUSTOMER Vs PRODUCT SALES',
  },
  {
    at: '/reports/analytical-reports/supplier-vs-product-purchases?party=@supplier&view=summary',
    paper: 'SUPPLIER Vs PRODUCT PURCHASES',
  },
  {
    at: '/reports/analytical-reports/product-vs-customer-sales?product=@item',
    paper: 'PRODUCT WISE SALES STATEMENT',
  },
  {
    at: '/reports/analytical-reports/product-vs-supplier-purchases?product=@item',
    paper: 'PRODUCT WISE PURCHASE STATEMENT',
  },
  {
    at: '/reports/analytical-reports/party-product-price-analysis',
    paper: 'PARTY WISE COMPANY VS PRODUCT ANALYSIS STATEMENT ( SALES )',
  },
  {
    at: '/reports/analytical-reports/supplier-purchase-analysis',
    paper: 'PARTY WISE COMPANY VS PRODUCT ANALYSIS STATEMENT',
  },
  { at: '/reports/analytical-reports/purchase-discount-analysis', paper: 'PURCHASE ANALYSIS - DETAILED' },
  {
    at: '/reports/analytical-reports/party-product-group-turnover',
    paper: 'CUSTOMER Vs PRODUCT GROUP wise SALES',
  },
  {
    at: '/reports/analytical-reports/company-analysis?mfr=@company',
    paper: 'COMPANY WISE ANALYSIS',
    unmarked: true,
  },
  {
    at: '/reports/analytical-reports/company-turnover?mfr=@company&details=true',
    paper: 'COMPANY WISE TURN-OVERS',
  },
  { at: '/reports/analytical-reports/group-batch-sales?group=@group', paper: 'GROUP WISE BATCH SALES' },
  { at: '/reports/analytical-reports/bill-wise-sales', paper: 'DAILY SALES STATEMENT' },
  { at: '/reports/analytical-reports/bill-wise-purchases', paper: 'DAILY PURCHASE ANALYSIS' },
  { at: '/reports/analytical-reports/daily-sales-detail', paper: 'DAILY SALES' },
  {
    at: '/reports/analytical-reports/day-to-day-sales',
    paper: 'DAY WISE SALES SUMMARY',
    unmarked: true,
  },
  {
    at: '/reports/analytical-reports/day-to-day-purchases?view=month',
    paper: 'MONTH WISE PURCHASES SUMMARY',
    unmarked: true,
  },
  { at: '/reports/analytical-reports/sales-analysis', paper: 'SALES ANALYSIS' },
  { at: '/reports/analytical-reports/purchase-analysis', paper: 'PURCHASE ANALYSIS' },
  { at: '/reports/special-reports/customer-monthly-sales', paper: 'CUSTOMER WISE MONTHLY SALES' },
  { at: '/reports/special-reports/product-monthly-sales', paper: 'PRODUCT GROUP WISE SALES ANALYSIS' },
  {
    at: '/reports/special-reports/product-monthly-purchases?rows=group',
    paper: 'PRODUCT WISE PURCHASE ANALYSIS',
  },
  { at: '/reports/special-reports/monthly-receipts', paper: 'MONTH WISE RECEIPTS' },
  { at: '/transactions/invoices', paper: 'ALL BILLS - CHECK LIST' },
  {
    at: '/transactions/accounting/issued-cheques?view=clearance',
    paper: 'CHEQUES FOR CLEARANCE',
    unmarked: true,
  },
  { at: '/transactions/altered-invoices', paper: 'CHANGED BILLS', unmarked: true },
  { at: '/transactions/accounting/vouchers', paper: 'ALL VOUCHERS - CHECK LIST' },
  { at: '/accounts', paper: 'HEAD OF ACCOUNTS', unmarked: true },
];

/**
 * Builds a query for the value that occurs in the most rows, which makes it likely that a report
 * has lines to show. Ties go to the lowest value, so the same books give the same record each
 * time: among 7, 7, 3, 3 and 9, both 7 and 3 occur twice, and 3 is taken. Both arguments become
 * part of the SQL as they stand, so `from` may bring joins and conditions along. Rows with NULL
 * form a group of their own that could win, so a source that has such rows must leave them out.
 */
const busiest = (column: string, from: string) =>
  `SELECT ${column} FROM ${from} GROUP BY ${column} ORDER BY count(*) DESC, ${column} LIMIT 1`;

/**
 * Ends in an open comparison: whoever uses it adds the invoice type in quotes, and may add further
 * conditions after that, as `dealer` does. Invoices without a party are left out because together
 * they could outnumber those of any one account, and `busiest` would then answer NULL.
 */
const PARTIES = 'invoice_master WHERE party_account IS NOT NULL AND invoice_type =';
const PURCHASES = "stock_moves JOIN stock ON stock.id = item WHERE kind = 'purchases'";

/**
 * Goes into an `IN (…)` as a list of ids. It makes `dealer` narrower than `customer`, which takes
 * any party of a 'SIN' invoice. If account 5 has ten such invoices but another type, and account 8
 * has six and the type Customer, `customer` is 5 and `dealer` is 8. Without a type of that name
 * the comparison is with NULL, and no account fits.
 */
const DEALERS =
  "SELECT id FROM accounts_master WHERE account_type = (SELECT id FROM account_types WHERE name = 'Customer')";

/**
 * The keys are the words that follow `@` in the addresses, and each query answers with one value.
 * For most keys that is what the rows themselves refer to by id; `company` gives a name instead,
 * which is what `mfr=` is filled with. `sales` and `bank` need joins because the type that they
 * select by isn't in the table whose rows they count. `company` has no limit of its own: its inner
 * query picks a single product, and a product without a company gives no row at all.
 */
const RECORDS: Record<string, string> = {
  dealer: busiest('party_account', `${PARTIES} 'SIN' AND party_account IN (${DEALERS})`),
  customer: busiest('party_account', `${PARTIES} 'SIN'`),
  supplier: busiest('party_account', `${PARTIES} 'PIN'`),
  sales: busiest(
    'account',
    `invoice_master JOIN document_series book ON book.id = document_series
     JOIN transaction_types type ON type.id = transaction_type WHERE type.invoice_type = 'SIN'`,
  ),
  bank: busiest(
    'account',
    `ledger JOIN accounts_master ON accounts_master.id = account
     JOIN account_types ON account_types.id = account_type WHERE account_types.name = 'Bank'`,
  ),
  item: busiest('item', 'stock_moves'),
  group: busiest('"group"', PURCHASES),
  category: busiest('category_id', "invoice_items WHERE line_type = 'ITEM'"),
  company: `
    SELECT company.name FROM item_companies company JOIN stock_groups product ON product.company = company.id
    WHERE product.id = (${busiest('"group"', PURCHASES)})`,
};

/** The address of a report with the records of these books in it. */
export function addressOf({ at }: OpenedReport, books: BooksDatabase): string {
  return at.replace(/@(\w+)/g, (_, name) =>
    encodeURIComponent(value<string>(books, RECORDS[name] ?? '') ?? ''),
  );
}

/** The account that the report is about, whose name its files carry; empty for a report about many. */
export function accountOf({ at }: OpenedReport, books: BooksDatabase): string {
  const [, record = ''] = /(?:accounts?|party)=@(\w+)/.exec(at) ?? [];
  // The query from `RECORDS` stands inside as a single value to compare with, so it must yield an
  // id of `accounts_master`. Without a record this text is no usable query, but then it isn't run.
  const name = `SELECT display_name FROM accounts_master WHERE id = (${RECORDS[record]})`;
  // An empty `record` ends the expression before the database is asked, and is itself the answer.
  // An account that isn't found gives an empty string as well, so a caller can't tell the two
  // cases apart. The brackets are needed: JavaScript doesn't allow `&&` and `??` side by side
  // without them.
  return record && (value<string>(books, name) ?? '');
}

/** What stands on the screen once the report is there. */
export function signOf({ isForm }: OpenedReport): string {
  // The role is matched by its end, so `treegrid` counts as well as `grid`. A grid that is still
  // busy, or that doesn't carry `aria-busy` at all, doesn't match, so waiting for this selector
  // also waits for the lines. A form has no grid, and its `form` element is enough.
  return isForm ? 'form' : '[role$=grid][aria-busy=false]';
}
