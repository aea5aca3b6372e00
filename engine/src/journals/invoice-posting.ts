/*
 * Turns a stored document into the ledger rows it posts. The header gives the party's side and
 * amount, each line adds amounts on one side or the other, and these are then gathered by account
 * and side. Amounts stay signed until the gathering, where negative sums are turned over, so the
 * resulting debits and credits are not negative.
 */
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { TaxedLine } from '../figures/taxed-line';
import { type InvoiceType, partyIsDebited } from '../schema/invoice-type';

export interface InvoicePosting {
  invoice: string;
  entry: number;
  date: string;
  document_series: string;
  series: string;
  series_number: number;
  voucher_number: string;
  adjustment_type: string;
  rows: { account: string; debit: number; credit: number }[];
}

interface StoredInvoice extends Omit<InvoicePosting, 'adjustment_type' | 'rows'> {
  invoice_type: InvoiceType;
  debit_account: string | null;
  credit_account: string | null;
  net_amount: number;
}

interface StoredLine extends TaxedLine {
  account: string | null;
}

/**
 * An amount before gathering: paise may be below zero here, and a missing account is tolerated
 * until it is known whether the amount counts.
 */
interface Amount {
  account: string | null;
  debited: boolean;
  paise: number;
}

/** Elsewhere these codes mean financial notes, so the posting of a GST note carries none. */
const NAMED_POSTINGS: ReadonlySet<string> = new Set(['SIN', 'PIN', 'SR', 'PR']);

/** What a stored document posts, read from it and its lines alone; the party's row comes first. */
export function invoicePosting(database: BooksDatabase, id: string): InvoicePosting {
  const invoice = row<StoredInvoice>(
    database,
    `SELECT id AS invoice, entry, date, document_series, series, series_number, invoice_number AS voucher_number,
       invoice_type, debit_account, credit_account, net_amount
     FROM invoice_master WHERE id = ?`,
    id,
  );
  if (!invoice) throw new Refusal(404, 'This document was deleted meanwhile. Go back and refresh the list.');
  const lines = rows<StoredLine>(
    database,
    `SELECT line_type, account, taxable_amount, net_amount, cgst_amount, sgst_amount, igst_amount,
       cgst_account, sgst_account, igst_account
     FROM invoice_items WHERE invoice = ? ORDER BY position`,
    id,
  );

  // The fields taken out here serve only the calculation; what remains is exactly the part of the
  // posting that is copied from the header.
  const { invoice_type, debit_account, credit_account, net_amount, ...voucher } = invoice;
  const debited = partyIsDebited(invoice_type);
  // The party must stay first in the list, because the gathering keeps the order of first
  // appearance and spares only the first row when it drops zeros.
  const party = { account: debited ? debit_account : credit_account, debited, paise: net_amount };
  return {
    ...voucher,
    adjustment_type: NAMED_POSTINGS.has(invoice_type) ? invoice_type : '',
    rows: rowsOf([party, ...lines.flatMap(line => lineAmounts(line, debited))]),
  };
}

function lineAmounts(line: StoredLine, partyDebited: boolean): Amount[] {
  const { account } = line;
  if (line.line_type === 'LESS') {
    // A deduction lands on the party's own side. Its sign is dropped, so a net of -500 and one of
    // 500 post alike.
    return [{ account, debited: partyDebited, paise: Math.abs(line.net_amount) }];
  }
  const debited = !partyDebited;
  if (line.line_type === 'ADD') return [{ account, debited, paise: line.net_amount }];
  // Tax that may not be claimed has no account of its own: it is part of what the goods cost.
  return [
    { account, debited, paise: line.taxable_amount },
    { account: line.cgst_account ?? account, debited, paise: line.cgst_amount },
    { account: line.sgst_account ?? account, debited, paise: line.sgst_amount },
    { account: line.igst_account ?? account, debited, paise: line.igst_amount },
  ];
}

/** One row for each account and side; a sum below zero changes sides, and only the party's row may be zero. */
function rowsOf(amounts: Amount[]): InvoicePosting['rows'] {
  // A sum can join another row once it has changed sides, hence the second gathering: an account
  // with a debit of 300 and a credit of -100 ends as a single debit of 400.
  const turned = summed(amounts).map(amount =>
    amount.paise < 0 ? { ...amount, debited: !amount.debited, paise: -amount.paise } : amount,
  );
  return summed(turned)
    .filter((amount, index) => index === 0 || amount.paise !== 0)
    .map(({ account, debited, paise }) => {
      // Zero rows are already gone, so a line without an account is refused only if it has
      // something to post; the party needs an account even at zero.
      if (account === null) throw new Refusal(400, 'A line of this document has no account to post to.');
      return { account, debit: debited ? paise : 0, credit: debited ? 0 : paise };
    });
}

function summed(amounts: Amount[]): Amount[] {
  const sums = new Map<string, Amount>();
  for (const amount of amounts) {
    const key = `${amount.debited} ${amount.account}`;
    const sum = sums.get(key);
    // The first amount of each key is stored as a copy, so adding to it leaves the caller's
    // objects unchanged.
    if (sum) sum.paise += amount.paise;
    else sums.set(key, { ...amount });
  }
  return [...sums.values()];
}
