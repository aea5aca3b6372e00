import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { removeUnusedBatches } from '../documents/item-batch';
import { itemsByName } from '../figures/items-by-name';
import type { TaxMode } from '../figures/line-cost';
import { yearBounds } from '../figures/year-bounds';
import { readSetting } from '../settings';
import { COUNTED_STOCK, stockBasis } from '../stock-basis';
import type { Change } from '../writing/change';
import { carriedAccounts } from './carried-accounts';
import { carriedBills } from './carried-bills';
import { carriedCheques } from './carried-cheques';
import { carriedCodes } from './carried-codes';
import { carriedGoods } from './carried-goods';
import { carriedGroups } from './carried-groups';
import { carriedItems } from './carried-items';
import type { CarriedKind, CarryingOver, ClosedRecords, ClosedYear } from './carried-kind';
import { carriedLastPurchases } from './carried-last-purchases';
import { carriedPlaces } from './carried-places';
import { carriedPrices } from './carried-prices';
import { carriedPurchases } from './carried-purchases';
import { carriedStock } from './carried-stock';
import { goneNotice } from './carry-records';
import { closedStock } from './closed-stock';
import {
  atPart,
  type CountedStock,
  closeAccounts,
  countedPart,
  countedStock,
  type YearsClosing,
} from './counted-part';
import { followedYear, noteFollowedYear } from './followed-year';

/** The kinds of records in their order: those that others name come before them. */
const KINDS: readonly CarriedKind[] = [
  carriedGroups,
  carriedAccounts,
  ...carriedCodes,
  carriedItems,
  carriedStock,
  carriedPlaces,
  carriedGoods,
  carriedCheques,
  carriedBills,
  carriedPrices,
  carriedPurchases,
  carriedLastPurchases,
];

/** The closed records of each kind, by its name. */
export type ClosedKinds = ReadonlyMap<string, ClosedRecords>;

/** How the old year is closed for these books: by the count that they took over last, or as when they were made. */
export function closingChoice(
  books: BooksDatabase,
  old: BooksDatabase,
  taken: CountedStock | null = countedStock(old),
): YearsClosing {
  const as_on_date = yearBounds(old).end;
  const made = readSetting<TaxMode | number>(books, COUNTED_STOCK) ?? stockBasis(old);
  const tax_mode = typeof made === 'number' ? stockBasis(old) : made;
  if (taken) return { as_on_date, tax_mode, part: countedPart(taken, tax_mode) };
  return { as_on_date, tax_mode, ...(typeof made === 'number' && { closing_stock: made }) };
}

/** What a year closes with, as the one after it takes it over. */
export function closeYear(database: BooksDatabase, choice: YearsClosing): ClosedYear {
  const stock = closedStock(database);
  return {
    database,
    accounts: closeAccounts(database, choice),
    stock: choice.part === undefined ? stock : atPart(stock, choice.part),
  };
}

export function closedKinds(year: ClosedYear): ClosedKinds {
  return new Map(KINDS.map(kind => [kind.name, kind.closed(year)]));
}

/** Whether the new year has got all that the old one closes with, as it is now. */
export function hasAll(database: BooksDatabase, closed: ClosedKinds): boolean {
  const { kinds } = followedYear(database);
  return KINDS.every(
    kind => kinds.includes(kind.name) && kind.isKept(database, closed.get(kind.name) ?? new Map()),
  );
}

/** Brings what the old year closes with into the new one. Answers what somebody should know or look at. */
export function carryOver(change: Change, old: BooksDatabase, closed: ClosedKinds): string[] {
  // An account and its first address point at each other.
  change.database.pragma('defer_foreign_keys = ON');
  const kept = new Set(followedYear(change.database).kinds);
  const context = carryingOver(change, old);
  for (const kind of KINDS) {
    kind.carry(closed.get(kind.name) ?? new Map(), kept.has(kind.name), context);
  }
  removeUnusedBatches(change, [...context.emptied]);
  forgetGone(change, context.returned);
  if (KINDS.some(({ name }) => !kept.has(name))) {
    noteFollowedYear(change, { kinds: KINDS.map(({ name }) => name) });
  }
  return [...context.notices];
}

/**
 * Carries only the unpaid bills over: debts have their age whatever the user decides on the openings, which their bills
 * don't change.
 */
export function carryBills(change: Change, old: BooksDatabase, closed: ClosedKinds): void {
  carriedBills.carry(closed.get(carriedBills.name) ?? new Map(), false, carryingOver(change, old));
}

function carryingOver(change: Change, old: BooksDatabase): CarryingOver {
  const groupNames = new Map();
  const [notices, returned] = [new Set<string>(), new Set<string>()];
  return { change, old, notices, returned, groupNames, restocked: new Set(), emptied: new Set() };
}

/** Takes back what was told of records that the old year has again. */
function forgetGone(change: Change, returned: ReadonlySet<string>): void {
  const { database } = change;
  const { notices } = followedYear(database);
  if (!notices.length || !returned.size) return;
  const names = [
    ...tuples<[id: string, name: string]>(database, 'SELECT id, display_name FROM accounts_master'),
    ...itemsByName(database).map(({ id, name }) => [id, name] as const),
  ];
  const outdated = new Set(names.flatMap(([id, name]) => (returned.has(id) ? goneNotice(name) : [])));
  noteFollowedYear(change, { notices: notices.filter(notice => !outdated.has(notice)) });
}
