/*
 * Works out what interest the parties' balances earn over a period, one row for each party that
 * still has a balance on its last day. The parties are chosen by kind and by area or city, their
 * statements are read together, and each statement goes to the interest calculation with its
 * opening as the first movement. Sums stay in signed paise until the row is built, so debit and
 * credit offset each other.
 */
import type { OutstandingInterestRow } from '@zarvo/native-contract/books/reports/interest/outstanding-interest';
import type { BooksDatabase } from '@zarvo/service/database';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { accountMoves } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { chargeInterest, type InterestTerms } from '../../figures/interest';
import type { Period } from '../../figures/year-bounds';
import { partyDetails } from '../lines/party-details';
import { namedAccounts } from '../outstanding/outstanding-accounts';

/** Which types of account each kind of party has. */
export const PARTY_KINDS = {
  all: CUSTOMER_TYPES,
  farmer: ['Farmer'],
  customer: ['Customer'],
  mixed: ['Customer - Supplier'],
} as const satisfies Record<string, readonly string[]>;

interface OutstandingChoice {
  kind: keyof typeof PARTY_KINDS;
  rate: number;
  days_basis: number;
  groups: readonly string[];
}

/** Parties with a balance at the end, and what their balance earned day by day. */
export function outstandingInterest(
  database: BooksDatabase,
  period: Period,
  { kind, rate, days_basis, groups }: OutstandingChoice,
): OutstandingInterestRow[] {
  // With no groups chosen the set is empty, and the filter below then lets parties of any area
  // through.
  const areas = new Set(groups.map(area => area.trim().toUpperCase()));
  const details = partyDetails(database);
  const parties = namedAccounts(database, PARTY_KINDS[kind]).filter(
    ({ account_id, area }) =>
      areas.size === 0 || areas.has(area) || areas.has(details.get(account_id)?.city ?? ''),
  );
  const terms = oneRate(rate, days_basis);
  const statements = new Map(
    accountMoves(
      database,
      parties.map(({ account_id }) => account_id),
      period,
    ).map(statement => [statement.account, statement]),
  );
  return parties.flatMap(({ account_id, account_name, account_type, phone, area }) => {
    const statement = statements.get(account_id);
    // A party that has settled to exactly 0 is left out, even if its balance was open for a part
    // of the period.
    if (!statement?.closing) return [];
    const { opening, debit, credit, closing, rows } = statement;
    // The opening enters as a movement on the first day, ahead of the postings, so it counts for
    // the whole period. One in credit is a debit below zero: -50000 paise stands for 500 rupees
    // that we owe.
    const brought = { date: period.start, debit: opening, credit: 0 };
    const charges = chargeInterest([brought, ...rows], period.end, terms);
    const interest = charges.reduce((sum, charge) => sum + charge.interest, 0);
    return {
      account_id,
      account_name,
      account_type,
      phone,
      group_name: area,
      legal_name: details.get(account_id)?.legal_name ?? '',
      opening: rupees(opening),
      debits: rupees(debit),
      credits: rupees(credit),
      closing: rupees(closing),
      interest: rupees(interest),
      total: rupees(closing + interest),
    };
  });
}

/** The same on both sides. */
export function oneRate(rate: number, basis: number): InterestTerms {
  // No credit days, so nothing is put off before interest counts.
  return {
    method: 'single',
    side: 'both',
    debit: { rate, basis },
    credit: { rate, basis },
    creditDays: 0,
  };
}
