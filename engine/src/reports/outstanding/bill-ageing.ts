/*
 * Splits what each party still owes, or is owed, as on a day into five ranges of age. The parties
 * are narrowed by type and group first, agedAccounts then finds the unpaid parts of those
 * accounts, and each part is added to the range its age falls in. Sums stay in paise until a row
 * is built. With no group chosen, parties that have none are named in left_out instead of dropping
 * out unseen.
 */
import type { BillAgeingRow } from '@zarvo/native-contract/books/reports/outstanding/bill-ageing';
import type { PartyGrouping } from '@zarvo/native-contract/books/reports/outstanding/outstanding-account';
import type { BooksDatabase } from '@zarvo/service/database';
import { dayRanges, placeOfDays } from '@zarvo/values/day-ranges';
import { firstNames } from '@zarvo/values/format';
import { DEALER_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { rupees } from '../../figures/amounts';
import type { OwedSide } from '../../figures/settle';
import { yearBounds } from '../../figures/year-bounds';
import { agedAccounts } from './aged-accounts';
import { namedAccounts } from './outstanding-accounts';

interface Choice {
  as_on_date: string;
  party_type: 'customer' | 'supplier' | 'farmer';
  group_by: PartyGrouping;
  groups: readonly string[];
  include_unassigned: boolean;
  b1: number;
  b2: number;
  b3: number;
  b4: number;
}

/** Who is both customer and supplier stands on the side of his balance, since only there anything is unpaid. */
const AGED: Record<Choice['party_type'], { types: readonly string[]; side: OwedSide }> = {
  customer: { types: DEALER_TYPES, side: 'debit' },
  supplier: { types: SUPPLIER_TYPES, side: 'credit' },
  farmer: { types: ['Farmer'], side: 'debit' },
};

export function billAgeing(
  database: BooksDatabase,
  { as_on_date, party_type, group_by, groups, include_unassigned, b1, b2, b3, b4 }: Choice,
): { data: BillAgeingRow[]; groups: string[]; left_out: string } {
  const { types, side } = AGED[party_type];
  const period = { start: yearBounds(database).start, end: as_on_date };
  const ranges = dayRanges([b1, b2, b3, b4]);
  const parties = namedAccounts(database, types);
  // With no groups chosen everybody passes, even a party without a group, so that he can be named
  // in left_out below. Once groups are chosen, such a party passes only with include_unassigned.
  const listed = new Map(
    parties
      .filter(({ [group_by]: group }) =>
        group ? !groups.length || groups.includes(group) : include_unassigned || !groups.length,
      )
      .map(party => [party.account_id, party]),
  );
  const aged = agedAccounts(database, [...listed.keys()], side, period);
  const leftOut: string[] = [];
  const data = aged.flatMap(({ statement, unpaid }) => {
    const party = listed.get(statement.account);
    if (!party) return [];
    if (!party[group_by] && !include_unassigned) {
      leftOut.push(party.account_name);
      return [];
    }
    // Four boundaries make five ranges, the last of them open to whatever is older.
    const sums = [0, 0, 0, 0, 0];
    for (const { age, amount } of unpaid) {
      const place = placeOfDays(ranges, age);
      sums[place] = (sums[place] ?? 0) + amount;
    }
    const [range_1 = 0, range_2 = 0, range_3 = 0, range_4 = 0, range_5 = 0] = sums.map(rupees);
    // The closing of a supplier we owe is below zero, hence the absolute value.
    return {
      account_id: party.account_id,
      account_name: party.account_name,
      mobile: party.phone,
      area: party[group_by],
      range_1,
      range_2,
      range_3,
      range_4,
      range_5,
      closing_balance: rupees(Math.abs(statement.closing)),
    };
  });
  // Taken from all parties of the type and not from the listed ones, so the groups on offer do not
  // shrink once some are chosen.
  const known = new Set(parties.map(party => party[group_by]).filter(Boolean));
  return { data, groups: [...known].sort(), left_out: firstNames(leftOut, 'party') };
}
