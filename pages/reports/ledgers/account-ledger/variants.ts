/*
 * Holds what sets the four ledger variants apart: their texts, columns, paper layout, account
 * types and query. `AccountLedger` picks one entry by name and calls its `query` with the user's
 * choices. Each query pairs a call to the books with a reader, so that whatever shape the answer
 * has, the screen receives a `LedgerAccount`.
 */
import { getAccountLedger } from '@zarvo/native-contract/books/reports/ledgers/account-ledger';
import { getCategoryLedger, getSalesLedger } from '@zarvo/native-contract/books/reports/ledgers/part-ledgers';
import { type ShownQuery, shownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import { readAccountLedger, readPartLedger } from '../ledger-answers';
import type { LedgerColumns } from '../ledger-columns';
import type { LedgerPaper } from '../ledger-paper';
import type { LedgerAccount } from '../ledger-view';

/**
 * The dates bear the names of the query's parameters, because the choice is passed on as the query
 * itself, whole or without its category.
 */
interface LedgerChoice {
  account: string;
  category: string;
  start_date: string;
  end_date: string;
}

interface LedgerVariant {
  title: string;
  help: string;
  /** The title of the report on paper, and below it what stands before the account's name there. */
  printTitle: string;
  heading: string;
  columns: LedgerColumns;
  paper: LedgerPaper;
  /** The types of the accounts to choose from; all without it. */
  accountTypes?: readonly string[];
  /**
   * Must give the same `LedgerAccount` shape in every variant, as the screen handles the answers
   * alike.
   */
  query: (choice: LedgerChoice) => ShownQuery<LedgerAccount>;
}

/**
 * `AccountLedger` also builds element ids from these names, and compares them with `category` and
 * `sales` to change its behaviour.
 */
export type LedgerVariantName = 'ledger' | 'copy' | 'category' | 'sales';

/**
 * The `Record` type demands an entry for each name, so a variant added to the union does not
 * compile until its settings are here.
 */
export const ledgerVariants: Record<LedgerVariantName, LedgerVariant> = {
  ledger: {
    title: 'Ledger',
    help: 'Every posting of one account for the period with the running balance: opening balance, the postings, and the closing balance.',
    printTitle: 'LEDGER',
    heading: 'Ledger A/c Name',
    columns: { type: true, ref: true, particulars: true },
    paper: { debitFirst: true, descriptionTitle: 'Narration' },
    // Shares its call with the copy variant; the flag alone differs, and here entries of zero are
    // not asked for.
    query: choice => fullLedger(choice, 'false'),
  },
  copy: {
    title: 'A/c Copy',
    help: 'The account statement: every posting of the account, zero amounts included, with the running balance.',
    printTitle: 'A/c STATEMENT',
    heading: 'A/c Statement',
    columns: { type: true },
    paper: { dateTitle: 'Tr.Date', descriptionTitle: 'Transaction Details' },
    // A statement lists zero amounts too, as its help text says, hence the opposite flag.
    query: choice => fullLedger(choice, 'true'),
  },
  category: {
    title: 'Category wise Ledger',
    help: "The bills and vouchers of one item category posted to the account. There is no opening balance: the balance is the period's own movement.",
    printTitle: 'A/c STATEMENT',
    heading: 'A/c Statement',
    columns: { type: true, ref: true },
    paper: { dateTitle: 'Tr.Date', descriptionTitle: 'Transaction Details', balance: false },
    // The one variant that sends the category, so the choice goes out unchanged.
    query: query => shownQuery(booksQuery(getCategoryLedger, { query }), ({ data }) => readPartLedger(data)),
  },
  sales: {
    title: 'Sales Ledger',
    help: 'A sales account as day totals: each day’s cash sales and credit sales, journal vouchers one by one, with the opening and closing balance. The other accounts on the list (liabilities, current assets) show one day total.',
    printTitle: 'LEDGER',
    heading: 'Account Name',
    columns: { type: true },
    paper: { dateTitle: 'Tr.Date', descriptionTitle: 'Particulars', type: false, balance: false },
    accountTypes: ['Sales', 'Liabilities', 'Current Assets'],
    // Takes the category out first, so that one left in the search does not reach a query that has
    // no use for it.
    query: ({ category, ...query }) =>
      shownQuery(booksQuery(getSalesLedger, { query }), ({ data }) => readPartLedger(data)),
  },
};

/**
 * Asks for the ledger over all categories, so the category is taken out of the choice here as
 * well. The flag is text, not a boolean, to suit the query. The reader is handed the account's id
 * along with the data, unlike `readPartLedger`, which works from the data alone.
 */
function fullLedger(
  { category, ...choice }: LedgerChoice,
  include_zero_entries: 'true' | 'false',
): ShownQuery<LedgerAccount> {
  return shownQuery(
    booksQuery(getAccountLedger, { query: { ...choice, include_zero_entries } }),
    ({ data }) => readAccountLedger(choice.account, data),
  );
}
