import { row, rows, run } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { Change } from '../writing/change';
import { newRecordId } from '../writing/record-id';
import { type InvoicePosting, invoicePosting } from './invoice-posting';

/** One row of a voucher, in paise; an amount stands on one side only. */
export interface VoucherRow {
  /** Of a saved row, which keeps its id over edits. */
  id?: string;
  account: string;
  debit: number;
  credit: number;
  narration?: string;
  subaccount?: string | null;
  subaccount_name?: string;
  category_id?: string | null;
  company_name?: string;
}

/** A bill or note posts what its lines say; the rows of a typed voucher are its postings. */
type PostedDocument = { kind: 'invoice'; id: string } | { kind: 'voucher'; id: string; rows: VoucherRow[] };

/** Writes what a stored document posts, in place of all that it posted before. */
export function post(change: Change, document: PostedDocument): void {
  if (document.kind === 'invoice') {
    const posting = invoicePosting(change.database, document.id);
    saveInvoiceVoucher(change, posting);
    replaceRows(change, posting.entry, posting.date, posting.rows);
    return;
  }
  const voucher = row<{ entry: number; date: string }>(
    change.database,
    'SELECT entry, date FROM journal_master WHERE id = ?',
    document.id,
  );
  if (!voucher) throw new Refusal(404, 'This voucher was deleted meanwhile. Go back and refresh the list.');
  replaceRows(change, voucher.entry, voucher.date, document.rows);
}

/** Takes a document's postings out of the ledger, before the document itself is deleted. */
export function unpost(change: Change, document: Pick<PostedDocument, 'kind' | 'id'>): void {
  const column = document.kind === 'invoice' ? 'invoice' : 'id';
  const voucher = row<{ entry: number; id: string }>(
    change.database,
    `SELECT entry, id FROM journal_master WHERE ${column} = ?`,
    document.id,
  );
  if (!voucher) return;
  replaceRows(change, voucher.entry, '', []);
  if (document.kind === 'invoice') change.delete('journal_master', voucher.id);
}

/**
 * A receipt debits the cash or bank account and credits the row's account; a payment does the reverse. Each row
 * is a voucher of its own.
 */
export function moneyRows(
  kind: 'receipt' | 'payment',
  moneyAccount: string,
  row: Omit<VoucherRow, 'debit' | 'credit'> & { amount: number },
): VoucherRow[] {
  const { amount, ...other } = row;
  const money = { account: moneyAccount, ...(row.narration && { narration: row.narration }) };
  return kind === 'receipt'
    ? [
        { ...money, debit: amount, credit: 0 },
        { ...other, debit: 0, credit: amount },
      ]
    : [
        { ...other, debit: amount, credit: 0 },
        { ...money, debit: 0, credit: amount },
      ];
}

/** The posting voucher of a bill or note carries its number, so that ledgers can name it. */
function saveInvoiceVoucher(change: Change, posting: InvoicePosting): void {
  const saved = row<{ id: string; date: string; voucher_number: string }>(
    change.database,
    'SELECT id, date, voucher_number FROM journal_master WHERE invoice = ?',
    posting.invoice,
  );
  const present = { date: posting.date, voucher_number: posting.voucher_number };
  if (!saved) {
    change.insert('journal_master', {
      entry: posting.entry,
      invoice: posting.invoice,
      voucher_type: 'JV',
      mode: 'JV',
      document_series: posting.document_series,
      series: posting.series,
      series_number: posting.series_number,
      adjustment_type: posting.adjustment_type,
      ...present,
    });
  } else if (saved.date !== present.date || saved.voucher_number !== present.voucher_number) {
    change.update('journal_master', saved.id, present);
  }
}

interface LedgerRow extends Required<VoucherRow> {
  date: string;
}

const LEDGER_COLUMNS = [
  'id',
  'account',
  'date',
  'debit',
  'credit',
  'narration',
  'subaccount',
  'subaccount_name',
  'category_id',
  'company_name',
] as const satisfies readonly (keyof LedgerRow)[];

const SELECT_ROWS = `SELECT ${LEDGER_COLUMNS.join(', ')} FROM ledger WHERE entry = ? ORDER BY position`;
const INSERT_ROW = `INSERT INTO ledger (entry, position, ${LEDGER_COLUMNS.join(', ')})
  VALUES (?, ?, ${LEDGER_COLUMNS.map(() => '?').join(', ')})`;

function replaceRows(change: Change, entry: number, date: string, next: readonly VoucherRow[]): void {
  const difference = next.reduce((sum, row) => sum + row.debit - row.credit, 0);
  if (difference !== 0) throw new Refusal(400, 'The debits and credits of this document are not equal.');

  const { database } = change;
  const before = rows<LedgerRow>(database, SELECT_ROWS, entry);
  const after = withKeptIds(next, before).map(row => ({ ...row, date }));
  if (before.length === after.length && before.every((row, index) => isSameRow(row, after[index]))) return;

  run(database, 'DELETE FROM ledger WHERE entry = ?', entry);
  const known = new Map(before.map(row => [row.id, row]));
  for (const [index, row] of after.entries()) {
    run(database, INSERT_ROW, entry, index + 1, ...LEDGER_COLUMNS.map(column => row[column]));
    const earlier = known.get(row.id);
    if (!earlier) change.note('created', 'ledger', row.id);
    else if (!isSameRow(earlier, row)) change.note('changed', 'ledger', row.id);
    known.delete(row.id);
  }
  for (const id of known.keys()) change.note('deleted', 'ledger', id);
}

/** A row sent without its id takes that of a saved row on the same side of the same account. */
function withKeptIds(rows: readonly VoucherRow[], saved: readonly LedgerRow[]): Required<VoucherRow>[] {
  const free = new Map(saved.map(row => [row.id, row]));
  for (const row of rows) if (row.id) free.delete(row.id);
  return rows.map(row => {
    const match =
      row.id ??
      [...free.values()].find(other => other.account === row.account && other.debit > 0 === row.debit > 0)
        ?.id;
    if (match) free.delete(match);
    return {
      narration: '',
      subaccount: null,
      subaccount_name: '',
      category_id: null,
      company_name: '',
      ...row,
      id: match ?? newRecordId(),
    };
  });
}

function isSameRow(a: LedgerRow, b: LedgerRow | undefined): boolean {
  return b !== undefined && LEDGER_COLUMNS.every(column => a[column] === b[column]);
}
