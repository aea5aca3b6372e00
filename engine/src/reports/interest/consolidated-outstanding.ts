/*
 * Works out what each linked account owes over its linked books and years, with interest at one
 * rate. One pass through the books gathers both the moves and the party details; then each account
 * is filtered, its years are joined into one run of moves, and interest is charged on that.
 * Filters by type and area come before the joining, while those that need the closing come after
 * it.
 */
import type { ConsolidatedPartyRow } from '@zarvo/native-contract/books/reports/interest/consolidated';
import type { BooksDatabase } from '@zarvo/service/database';
import { firstNames } from '@zarvo/values/format';
import { type AccountMove, accountMoves } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import { chargeInterest } from '../../figures/interest';
import type { Period } from '../../figures/year-bounds';
import { followingYears } from '../../linked-companies/following-years';
import { partyDetails } from '../lines/party-details';
import { interestTotals } from './charged-statement';
import { joinYears, type YearOfAccount } from './joined-years';
import { openingDifference, readLinkedYears } from './linked-years';
import { oneRate, PARTY_KINDS } from './outstanding-interest';

/**
 * `include_unassigned` concerns parties without an area, `include_settled` those whose closing is
 * zero.
 */
interface PartyChoice {
  rate: number;
  basis: number;
  party_type: 'all' | 'farmer' | 'customer' | 'customer-supplier';
  include_unassigned: boolean;
  include_settled: boolean;
  areas: readonly string[];
}

const TYPES = {
  farmer: PARTY_KINDS.farmer,
  customer: PARTY_KINDS.customer,
  'customer-supplier': PARTY_KINDS.mixed,
};

interface LinkedParty {
  legalName: string;
  type: string;
  phone: string;
  areas: Set<string>;
}

/** Every linked account with what it owes over all its books, and the areas that there are. */
export function consolidatedOutstanding(
  database: BooksDatabase,
  period: Period,
  choice: PartyChoice,
): { rows: ConsolidatedPartyRow[]; areas: string[]; left_out: string } {
  const linked = followingYears(database);
  const { accounts } = linked;
  const parties = new Map<string, LinkedParty>();
  const { years } = readLinkedYears(linked, period, accountMoves, (books, { id }) => {
    const details = partyDetails(books);
    for (const account of accounts) {
      // Each book has its own id for the linked account. Where the account is not in this book, or
      // has no details there, what other books told of it stays.
      const member = account.members.find(({ database_id }) => database_id === id);
      const found = details.get(member?.account_id ?? '');
      if (!found) continue;
      const known = parties.get(account.id);
      // Of what has changed, the newest year is right.
      parties.set(account.id, {
        legalName: found.legal_name || (known?.legalName ?? ''),
        type: found.type,
        phone: found.phone || (known?.phone ?? ''),
        areas: new Set([...(known?.areas ?? []), found.area].filter(Boolean)),
      });
    }
  });
  const wantedAreas = new Set(choice.areas.map(area => area.toUpperCase()));
  const terms = oneRate(choice.rate, choice.basis);

  const leftOut: string[] = [];
  const rows = accounts.flatMap(({ id, name }): ConsolidatedPartyRow[] => {
    const party = parties.get(id) ?? { legalName: '', type: '', phone: '', areas: new Set<string>() };
    const areas = [...party.areas];
    if (choice.party_type !== 'all' && !isOfType(choice.party_type, party.type)) return [];
    // With areas chosen, a party without one simply does not match. With none chosen it goes on,
    // to be named in `left_out` below if its balance would have been shown.
    if (!areas.length && !choice.include_unassigned && wantedAreas.size) return [];
    if (areas.length && wantedAreas.size && !areas.some(area => wantedAreas.has(area))) return [];
    const { opening, debit, credit, closing, ...joined } = joinYears(years.get(id) ?? [], period, movedOn);
    if (!closing && !choice.include_settled) return [];
    if (!areas.length && !choice.include_unassigned) {
      leftOut.push(name);
      return [];
    }
    // The opening stands signed in debit, so 50 in credit is a debit of −50. Its day is
    // `broughtOn` rather than the period's start, since the books may begin later and no interest
    // should run before them.
    const brought = { date: joined.broughtOn, debit: opening, credit: 0 };
    const charges = chargeInterest([brought, ...joined.rows], period.end, terms);
    return [
      {
        account_id: id,
        account_name: name,
        legal_name: party.legalName || name,
        account_type: party.type,
        areas,
        mobile: party.phone,
        opening: rupees(Math.abs(opening)),
        opening_is_credit: opening < 0,
        debit: rupees(debit),
        credit: rupees(credit),
        closing: rupees(Math.abs(closing)),
        closing_is_credit: closing < 0,
        ...interestTotals(
          charges.reduce((sum, { interest }) => sum + interest, 0),
          closing,
        ),
        opening_differences: joined.differences.map(openingDifference),
      },
    ];
  });
  // Taken from all parties that were read, also those filtered out above, so that choosing an area
  // does not shrink the list to choose from.
  const known = new Set([...parties.values()].flatMap(({ areas }) => [...areas]));
  return { rows, areas: [...known].sort(), left_out: firstNames(leftOut, 'party') };
}

function isOfType(kind: keyof typeof TYPES, type: string): boolean {
  return TYPES[kind].some(name => name === type);
}

/**
 * Turns the signed amount that `joinYears` carries into a year into a move on that year's first
 * day: −120 becomes a credit of 120 with a debit of 0.
 */
function movedOn({ year }: YearOfAccount<unknown>, amount: number): AccountMove {
  return {
    date: year.start,
    entry: 0,
    position: 0,
    debit: Math.max(0, amount),
    credit: Math.max(0, -amount),
  };
}
