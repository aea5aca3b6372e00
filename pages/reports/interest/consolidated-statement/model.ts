/*
 * Asks for the statement of a linked account, with or without interest, and brings both answers
 * into one JoinedStatement. The caller chooses by passing terms or null, and after that needn't
 * know which question was asked.
 */
import {
  type ConsolidatedLedger,
  getConsolidatedInterest,
  getConsolidatedLedger,
  type OpeningDifference,
} from '@zarvo/native-contract/books/reports/interest/consolidated';
import { type ShownQuery, shownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import { signedBalance } from '../../ledgers/ledger-answers';
import type { LedgerAccount } from '../../ledgers/ledger-view';
import { ledgerRow, readCharged } from '../statements';
import type { ConsolidatedInterestSearch } from './route';

export interface JoinedStatement {
  ledger: LedgerAccount;
  /** The labels of the company databases that were read. */
  databases: string[];
  differences: OpeningDifference[];
}

interface StatementChoice {
  account: string;
  start_date: string;
  end_date: string;
}

/**
 * The field names of choice are those of the query, so it is sent as it stands.
 */
export function consolidatedQuery(
  choice: StatementChoice,
  terms: ConsolidatedInterestSearch | null,
): ShownQuery<JoinedStatement> {
  // The plain answer gives amounts with a separate credit flag; signedBalance joins the two. The
  // place of a row is passed along with the account id to ledgerRow.
  if (!terms) {
    return shownQuery(booksQuery(getConsolidatedLedger, { query: choice }), ({ data }) =>
      joinedStatement(data, {
        ...data.account,
        opening: signedBalance(data.opening, data.opening_is_credit),
        postings: data.rows.map((row, place) => ledgerRow(data.account.id, row, place)),
        closing: signedBalance(data.closing, data.closing_is_credit),
      }),
    );
  }
  // Only the terms are picked out, because the search also holds screen state such as q and setup.
  // Numbers are sent as text: a rate of 12 becomes "12".
  const { method, side, credit_days } = terms;
  const query = {
    ...choice,
    method,
    side,
    debit_rate: String(terms.debit_rate),
    credit_rate: String(terms.credit_rate),
    debit_basis: String(terms.debit_basis),
    credit_basis: String(terms.credit_basis),
    credit_days: String(credit_days),
  };
  return shownQuery(booksQuery(getConsolidatedInterest, { query }), ({ data }) =>
    joinedStatement(data.ledger, readCharged(data)),
  );
}

/**
 * Takes the ledger already converted, as the two answers need different conversions.
 */
function joinedStatement(
  { databases, opening_differences: differences }: ConsolidatedLedger,
  ledger: LedgerAccount,
): JoinedStatement {
  return { ledger, databases: databases.map(({ label }) => label), differences };
}
