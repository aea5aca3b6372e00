import type {
  InterestAccount,
  InterestRow,
  StatementRow,
} from '@zarvo/native-contract/books/reports/interest/interest-report';
import { signedBalance } from '../ledgers/ledger-answers';
import type { LedgerAccount, LedgerRow } from '../ledgers/ledger-view';

// Makes ledgers from the engine's statements, with interest or without. Balances and interest stand above zero in
// debit.

/**
 * A ledger with interest. It has no opening: the balance brought forward is a posting among the others, and is charged
 * as they are.
 */
export function readCharged({ ledger, rows, ...totals }: InterestAccount): LedgerAccount {
  const { account, closing, closing_is_credit } = ledger;
  return {
    ...account,
    opening: null,
    postings: rows.map((row, place) => chargedRow(account.id, row, place)),
    closing: signedBalance(closing, closing_is_credit),
    interest: signedBalance(totals.interest, totals.interest_is_credit),
    grandTotal: signedBalance(totals.total, totals.total_is_credit),
  };
}

function chargedRow(account: string, row: InterestRow, place: number): LedgerRow {
  return {
    ...ledgerRow(account, row, place),
    ...(row.opening && { id: `opening:${account}`, narration: 'Opening Balance', ref: 'Op.Bal', type: '' }),
    days: row.days,
    interest: signedBalance(row.interest, row.interest_is_credit),
    invoice: row.invoice_id,
    posting: row.journal_entry_id,
  };
}

export function ledgerRow(account: string, row: StatementRow, place: number): LedgerRow {
  return {
    kind: 'line',
    id: row.id || String(place),
    account,
    date: row.date,
    type: row.voucher_type,
    ref: row.book_reference || row.document_reference,
    particulars: row.particulars,
    narration: row.narration,
    debit: row.debit,
    credit: row.credit,
    balance: signedBalance(row.balance, row.balance_is_credit),
    company: row.company,
  };
}
