import { DOC_NAMES } from '@zarvo/bill-model/document-types';
import type { VoucherCode } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import type { InvoiceType } from '../schema/invoice-type';
import type { Period } from './year-bounds';

/** One posting with what its document tells, in paise. */
export interface LedgerEntry {
  id: string;
  account: string;
  date: string;
  entry: number;
  position: number;
  debit: number;
  credit: number;
  narration: string;
  category_id: string | null;
  /** Financial notes are vouchers, and bear the code of their kind as the notes with GST do. */
  document_type: InvoiceType | VoucherCode;
  /** The shop's own series and number. */
  book_reference: string;
  /** The party's own number where it has one. */
  voucher_reference: string;
  cheque_number: string;
  cheque_date: string;
  voucher: string;
  /** The bill or note that posted it; none for typed vouchers. */
  invoice: string | null;
}

/** A posting whose narration tells what it is about: see `narrationWithCheque`. */
export interface AccountRow extends LedgerEntry {
  /** The account on the other side; of several the first and how many more: "Sales + 2". */
  particulars: string;
  /** After this posting; above zero in debit, as all balances here. */
  balance: number;
}

/** A posting as sums, ageing and interest need it. */
export interface AccountMove {
  date: string;
  entry: number;
  position: number;
  debit: number;
  credit: number;
}

export interface AccountStatement<Row = AccountRow> {
  account: string;
  opening: number;
  rows: Row[];
  debit: number;
  credit: number;
  closing: number;
}

/** Of a `voucher`. */
export const DOCUMENT_TYPE = `CASE WHEN voucher.adjustment_type <> '' THEN voucher.adjustment_type
  WHEN voucher.invoice IS NULL THEN voucher.voucher_type
  ELSE (SELECT invoice_type FROM invoice_master WHERE entry = voucher.entry) END`;

/** In SQL, over the `row` of the ledger and its `voucher`. */
export const LEDGER_ENTRY: Record<keyof LedgerEntry, string> = {
  id: 'row.id',
  account: 'row.account',
  date: 'row.date',
  entry: 'row.entry',
  position: 'row.position',
  debit: 'row.debit',
  credit: 'row.credit',
  narration: "iif(row.narration = '', voucher.narration, row.narration)",
  category_id: 'row.category_id',
  document_type: DOCUMENT_TYPE,
  book_reference: "voucher.series || coalesce(voucher.series_number, '')",
  voucher_reference:
    "iif(voucher.external_reference = '', voucher.voucher_number, voucher.external_reference)",
  cheque_number: 'voucher.cheque_number',
  cheque_date: 'voucher.cheque_date',
  voucher: 'voucher.id',
  invoice: 'voucher.invoice',
};

const ACCOUNT_ROW: Record<keyof AccountRow, string> = {
  ...LEDGER_ENTRY,
  // The ids of all of them, until they are named.
  particulars: `(SELECT coalesce(group_concat(account ORDER BY position), '')
    FROM ledger WHERE entry = row.entry AND account <> row.account AND iif(row.credit > 0, debit, credit) > 0)`,
  balance: '0',
};

const ACCOUNT_MOVE: Record<keyof AccountMove, string> = {
  date: 'row.date',
  entry: 'row.entry',
  position: 'row.position',
  debit: 'row.debit',
  credit: 'row.credit',
};

interface RowChoice {
  narrationOf?: (row: LedgerEntry) => string;
  /** A condition on the `voucher`, for a caller that reads the other postings from `accountMoves`. */
  documents?: string;
}

/** The ledgers of these accounts, in their order: opening, postings with running balance, totals, closing. */
export function accountRows(
  database: BooksDatabase,
  accounts: readonly string[],
  period: Period,
  { narrationOf = narrationWithCheque, documents = 'true' }: RowChoice = {},
): AccountStatement[] {
  const names = new Map(
    tuples<[id: string, name: string]>(database, 'SELECT id, display_name FROM accounts_master'),
  );
  const join = `CROSS JOIN journal_master voucher ON voucher.entry = row.entry AND ${documents}`;
  const statements = readStatements(database, accounts, period, ACCOUNT_ROW, join);
  for (const { opening, rows } of statements) {
    let balance = opening;
    for (const row of rows) {
      balance += row.debit - row.credit;
      row.balance = balance;
      row.particulars = nameOfAccounts(names, row.particulars);
      row.narration = narrationOf(row);
    }
  }
  return statements;
}

/** The same without the documents, from the index alone: all parties of a large shop at once. */
export function accountMoves(
  database: BooksDatabase,
  accounts: readonly string[],
  period: Period,
): AccountStatement<AccountMove>[] {
  return readStatements(database, accounts, period, ACCOUNT_MOVE);
}

/**
 * The forced index gives each account's postings in their order. The database hands them over as one text for each
 * account: 100,000 records of their own would take several times as long.
 */
function readStatements<Row extends { debit: number; credit: number }>(
  database: BooksDatabase,
  accounts: readonly string[],
  period: Period,
  fields: Record<keyof Row & string, string>,
  join = '',
): AccountStatement<Row>[] {
  const chosen = { ...period, accounts: JSON.stringify(accounts) };
  const record = Object.entries(fields).map(([name, sql]) => `'${name}', ${sql}`);
  const postings = new Map(
    tuples<[account: string, rows: string]>(
      database,
      `SELECT row.account, json_group_array(json_object(${record.join(', ')}))
       FROM ledger row INDEXED BY ledger_by_account ${join}
       WHERE row.account IN (SELECT value FROM json_each(@accounts)) AND row.date BETWEEN @start AND @end
       GROUP BY row.account`,
      chosen,
    ),
  );
  const openings = openingBalances(database, accounts, period.start);
  return accounts.flatMap(account => {
    const opening = openings.get(account);
    if (opening === undefined) return [];
    const rows: Row[] = JSON.parse(postings.get(account) ?? '[]');
    const debit = rows.reduce((sum, row) => sum + row.debit, 0);
    const credit = rows.reduce((sum, row) => sum + row.credit, 0);
    return { account, opening, rows, debit, credit, closing: opening + debit - credit };
  });
}

/** What each account held before the day, above zero in debit; one that isn't there has none. */
export function openingBalances(
  database: BooksDatabase,
  accounts: readonly string[],
  day: string,
): Map<string, number> {
  return new Map(
    tuples<[account: string, opening: number]>(
      database,
      `SELECT id, iif(opening_balance_type = 'debit', opening_balance, -opening_balance)
         + (SELECT coalesce(sum(debit - credit), 0) FROM ledger_months
            WHERE account = accounts_master.id AND month < substr(@day, 1, 7))
         + (SELECT coalesce(sum(debit - credit), 0) FROM ledger
            WHERE account = accounts_master.id AND date >= substr(@day, 1, 7) AND date < @day)
       FROM accounts_master WHERE id IN (SELECT value FROM json_each(@accounts))`,
      { day, accounts: JSON.stringify(accounts) },
    ),
  );
}

const NAMES_IN_LEDGERS: Readonly<Record<string, string>> = {
  ...DOC_NAMES,
  CNI: 'Credit note',
  CNR: 'Credit note',
  DNI: 'Debit note',
  DNR: 'Debit note',
};

/** The same field takes the kind and the number of a transfer: "UPI", or the 12 digits and more by which banks know it. */
const CHEQUE_NUMBER = /^\d{1,8}$/;

/**
 * Where nothing was typed, the document; a payment always tells its cheque or transfer, by which it is found on the
 * bank's statement.
 */
function narrationWithCheque(row: LedgerEntry): string {
  const { narration, cheque_number } = row;
  if (!narration) return documentName(row);
  const isTold = !cheque_number || inWords(narration).includes(inWords(cheque_number));
  return isTold ? narration : `${narration} · ${chequeName(row)}`;
}

/** Cheque 100 isn't told by "Paid 1005". */
function inWords(text: string): string {
  return ` ${text.replace(/\W+/g, ' ').trim()} `;
}

function chequeName({ cheque_number }: LedgerEntry): string {
  return CHEQUE_NUMBER.test(cheque_number) ? `Cheque ${cheque_number}` : cheque_number;
}

/** The number that is on a document's paper: a return that a customer made has the shop's, not that of the bill. */
export function numberOnPaper(
  row: Pick<LedgerEntry, 'document_type' | 'book_reference' | 'voucher_reference'>,
): string {
  const { document_type, book_reference, voucher_reference } = row;
  return (document_type === 'SR' ? book_reference : voucher_reference) || book_reference;
}

/** With the number that is on its paper, by which a party finds it among his own; of other vouchers nothing. */
export function documentName(row: LedgerEntry): string {
  const name = NAMES_IN_LEDGERS[row.document_type];
  if (!name) return chequeName(row);
  return `${name} ${numberOnPaper(row)}`;
}

function nameOfAccounts(names: ReadonlyMap<string, string>, ids: string): string {
  const [first = '', ...more] = new Set(ids.split(','));
  return `${names.get(first) ?? ''}${more.length ? ` + ${more.length}` : ''}`;
}
