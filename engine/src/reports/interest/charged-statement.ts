import type {
  InterestRow,
  InterestTotals,
  StatementRow,
  StatementTotals,
} from '@zarvo/native-contract/books/reports/interest/interest-report';
import type { AccountRow, AccountStatement } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import {
  type BroughtDebt,
  type Charge,
  chargeBrought,
  chargeInterest,
  type InterestTerms,
  isBillWithCredit,
} from '../../figures/interest';
import type { Period } from '../../figures/year-bounds';

type StatedField =
  | 'id'
  | 'date'
  | 'book_reference'
  | 'voucher_reference'
  | 'particulars'
  | 'narration'
  | 'debit'
  | 'credit'
  | 'balance'
  | 'invoice';

/** What a statement tells of a posting; of one of several books, in which of them it stands. */
export interface StatedRow extends Pick<AccountRow, StatedField> {
  document_type: string;
  company?: string;
  /** Behind a balance that is brought forward. */
  debts?: readonly BroughtDebt[];
}

interface BroughtStatement extends Pick<AccountStatement<StatedRow>, 'opening' | 'rows'> {
  /** Behind the opening; read only where `needsDebts` says so. */
  debts: readonly BroughtDebt[];
}

export interface ChargedStatement {
  rows: InterestRow[];
  /** In paise: what debit and credit balances earned. */
  debit: number;
  credit: number;
}

/** Whether it matters when the bills behind a balance brought forward were made. */
export function needsDebts({ method, creditDays }: InterestTerms): boolean {
  return method === 'bill-wise' && creditDays > 0;
}

/** A statement's postings with their interest, after a row for the balance brought forward, where there is one. */
export function chargeStatement(
  { opening, rows, debts }: BroughtStatement,
  period: Period,
  terms: InterestTerms,
): ChargedStatement {
  const brought = opening ? [{ ...broughtForward(opening, period.start), debts }] : [];
  const postings = [...brought, ...rows];
  const charges = needsDebts(terms)
    ? chargeBills(postings, period.end, terms)
    : chargeInterest(postings, period.end, terms);
  const charged = { debit: 0, credit: 0 };
  const told = postings.map((row, place): InterestRow => {
    const { days = 0, interest = 0 } = charges[place] ?? {};
    charged[interest < 0 ? 'credit' : 'debit'] += Math.abs(interest);
    // Copies of 300,000 rows would take longer than all the rest.
    return Object.assign(statementRow(row), {
      days,
      interest: rupees(Math.abs(interest)),
      interest_is_credit: interest < 0,
      opening: place < brought.length,
      invoice_id: row.invoice ?? '',
      journal_entry_id: row.invoice || place < brought.length ? '' : row.id,
    });
  });
  return { rows: told, ...charged };
}

/** Each bill has its credit days, also behind a balance that is brought forward. */
function chargeBills(postings: readonly StatedRow[], end: string, terms: InterestTerms): Charge[] {
  const charges = chargeInterest(
    postings.map(({ date, debit, credit, document_type }) => {
      const hasCredit = debit > 0 && isBillWithCredit(document_type);
      return { date, debit, credit, creditDays: hasCredit ? terms.creditDays : 0 };
    }),
    end,
    terms,
  );
  return postings.map(({ date: start, debit, debts }, place) =>
    debts && debit > 0
      ? chargeBrought(debit, debts, { start, end }, terms)
      : (charges[place] ?? { days: 0, interest: 0 }),
  );
}

export function statementRow(row: StatedRow): StatementRow {
  return {
    id: row.id,
    date: row.date,
    voucher_type: row.document_type,
    book_reference: row.book_reference,
    document_reference: row.voucher_reference,
    particulars: row.particulars,
    narration: row.narration,
    debit: rupees(row.debit),
    credit: rupees(row.credit),
    balance: rupees(Math.abs(row.balance)),
    balance_is_credit: row.balance < 0,
    company: row.company ?? '',
  };
}

export function statementTotals(
  { account, debit, credit, closing }: Omit<AccountStatement<unknown>, 'rows' | 'opening'>,
  name: string,
): StatementTotals {
  return {
    account: { id: account, name },
    debit: rupees(debit),
    credit: rupees(credit),
    closing: rupees(Math.abs(closing)),
    closing_is_credit: closing < 0,
  };
}

/** In paise, above zero in debit. */
export function interestTotals(interest: number, closing: number): InterestTotals {
  return {
    interest: rupees(Math.abs(interest)),
    interest_is_credit: interest < 0,
    total: rupees(Math.abs(closing + interest)),
    total_is_credit: closing + interest < 0,
  };
}

/** A balance that comes from before, as a posting of its own. */
export function broughtForward(balance: number, date: string): StatedRow {
  return {
    id: 'opening',
    date,
    balance,
    invoice: null,
    document_type: 'OB',
    book_reference: '',
    voucher_reference: '',
    particulars: '',
    narration: 'Opening Balance',
    company: '',
    debit: Math.max(0, balance),
    credit: Math.max(0, -balance),
  };
}
