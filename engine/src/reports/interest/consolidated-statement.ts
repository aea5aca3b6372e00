/*
 * Joins one linked account's statements from several books and years into a single statement, with
 * interest on it where asked. `joinedStatement` does the reading and joining for both exports; the
 * debts behind the openings are read only when the interest terms need them, as that means
 * settling bills in each book.
 */
import type {
  ConsolidatedInterest,
  ConsolidatedLedger,
} from '@zarvo/native-contract/books/reports/interest/consolidated';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { accountRows } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import type { BroughtDebt, InterestTerms } from '../../figures/interest';
import type { Period } from '../../figures/year-bounds';
import { followingYears } from '../../linked-companies/following-years';
import { broughtDebts } from './brought-debts';
import {
  broughtForward,
  chargeStatement,
  interestTotals,
  needsDebts,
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
  const joined = joinedStatement(database, period, account, needsDebts(terms));
  const { ledger, broughtOn, closing } = joined;
  // Runs from `broughtOn`, as the opening must not bear interest before the first books begin:
  // with books from April 2024 and a period from April 2020, it counts from April 2024.
  const charged = chargeStatement(joined, { start: broughtOn, end: period.end }, terms);
  return { ledger, rows: charged.rows, ...interestTotals(charged.debit - charged.credit, closing) };
}

function joinedStatement(database: BooksDatabase, period: Period, account: string, withDebts = false) {
  const { databases: known, accounts } = followingYears(database);
  const linked = accounts.find(({ id }) => id === account);
  if (!linked) throw new Refusal(404, 'This linked account was deleted meanwhile. Choose another.');
  const debts = new Map<string, BroughtDebt[]>();
  const { databases, years } = readLinkedYears(
    { databases: known, accounts: [linked] },
    period,
    accountRows,
    (books, { id }) => {
      const member = linked.members.find(({ database_id }) => database_id === id);
      if (withDebts && member) debts.set(id, broughtDebts(books, member.account_id, period.start));
    },
  );
  const labels = new Map(databases.map(({ id, label }) => [id, label]));
  const labelled = (years.get(account) ?? []).map(year => ({
    ...year,
    debts: debts.get(year.database) ?? [],
    rows: year.rows.map((row): StatedRow => ({ ...row, company: labels.get(year.database) ?? '' })),
  }));
  // A balance carried in within the period becomes a row of its own. Several books can bring one,
  // so its id holds the database, and it keeps its debts so that the bills behind it get the
  // credit days they have left.
  const joined = joinYears(labelled, period, (from, amount) => ({
    ...broughtForward(amount, from.year.start),
    id: `opening:${from.database}`,
    debts: from.debts ?? [],
    company: labels.get(from.database) ?? '',
  }));
  // The rows came with balances of their own books, which no longer fit once the books are mixed.
  // The balance is counted anew from the joined opening: 50, then two debits of 100, gives 150 and
  // 250.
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
