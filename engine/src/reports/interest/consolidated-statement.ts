import type {
  ConsolidatedInterest,
  ConsolidatedLedger,
} from '@zarvo/native-contract/books/reports/interest/consolidated';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { accountRows } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import type { InterestTerms } from '../../figures/interest';
import type { Period } from '../../figures/year-bounds';
import { listConsolidatedAccounts } from '../../linked-companies/consolidated-accounts';
import {
  broughtForward,
  chargeStatement,
  interestTotals,
  type StatedRow,
  statementRow,
  statementTotals,
} from './charged-statement';
import { joinYears } from './joined-years';
import { openingDifference, readLinkedYears } from './linked-years';

export function consolidatedLedger(
  database: BooksDatabase,
  period: Period,
  account: string,
): ConsolidatedLedger {
  return joinedStatement(database, period, account).ledger;
}

export function consolidatedInterest(
  database: BooksDatabase,
  period: Period,
  account: string,
  terms: InterestTerms,
): ConsolidatedInterest {
  const { ledger, opening, broughtOn, closing, rows } = joinedStatement(database, period, account);
  const charged = chargeStatement({ opening, rows }, { start: broughtOn, end: period.end }, terms);
  return { ledger, rows: charged.rows, ...interestTotals(charged.debit - charged.credit, closing) };
}

function joinedStatement(database: BooksDatabase, period: Period, account: string) {
  const linked = listConsolidatedAccounts(database).find(({ id }) => id === account);
  if (!linked) throw new Refusal(404, 'This linked account was deleted meanwhile. Choose another.');
  const { databases, years } = readLinkedYears(database, [linked], period, accountRows);
  const labels = new Map(databases.map(({ id, label }) => [id, label]));
  const labelled = (years.get(account) ?? []).map(year => ({
    ...year,
    rows: year.rows.map((row): StatedRow => ({ ...row, company: labels.get(year.database) ?? '' })),
  }));
  const joined = joinYears(labelled, period, (from, amount) => ({
    ...broughtForward(amount, from.year.start),
    id: `opening:${from.database}`,
    company: labels.get(from.database) ?? '',
  }));
  let balance = joined.opening;
  const rows = joined.rows.map(row => {
    balance += row.debit - row.credit;
    return { ...row, balance };
  });
  const ledger: ConsolidatedLedger = {
    ...statementTotals({ ...joined, account }, linked.name),
    opening: rupees(Math.abs(joined.opening)),
    opening_is_credit: joined.opening < 0,
    rows: rows.map(statementRow),
    databases: databases.map(({ id, label, entity }) => ({ id, label, entity })),
    opening_differences: joined.differences.map(openingDifference),
  };
  return { ...joined, rows, ledger };
}
