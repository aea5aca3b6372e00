import { type BooksDatabase, rows, run } from '@zarvo/service/database';
import type { ClosedBooks } from '../reports/financial/closed-books';
import type { Change, Row } from '../writing/change';
import type { ClosedItem } from './closed-stock';

/** What a year closes with, read once for all kinds. */
export interface ClosedYear {
  database: BooksDatabase;
  accounts: ClosedBooks;
  stock: readonly ClosedItem[];
}

/**
 * The new year's records that got something from the old one. After a merge there, this is the record that was kept.
 */
interface Receivers {
  account: string | null;
  item: string | null;
  batch: string | null;
}

const NOBODY: Receivers = { account: null, item: null, batch: null };

export interface Carried<Value> extends Receivers {
  /** The key by which the old year knows the record, mostly its id. */
  record: string;
  /** The record as it came over last, and as the old year closes with it now; null for nothing. */
  before: Value | null;
  now: Value | null;
  /**
   * Whether the old year has changed the record since it came over last; true for one that comes over for the first
   * time.
   */
  isChanged: boolean;
}

export interface CarryingOver {
  change: Change;
  /** The old year's books, for what else is to be known of a record. */
  old: BooksDatabase;
  /** Sentences on what somebody should know or look at. */
  notices: Set<string>;
  /** Accounts and items of the new year that the old one has again, such as after a restore there. */
  returned: Set<string>;
  /** How the new year calls the old one's groups of accounts, by their ids there. */
  groupNames: Map<string, string>;
  /** Items that open with another stock than before, and batches that may be of no use now. */
  restocked: Set<string>;
  emptied: Set<string>;
}

interface KindOfRecord<Value> {
  /** The name by which the books keep this kind: it never changes. */
  name: string;
  /** What the old year closes with, by the key of each record there. */
  closed(year: ClosedYear): ReadonlyMap<string, Value>;
  /** What came over into a year that was made before this was kept, as far as its books can tell. */
  opened(database: BooksDatabase, old: BooksDatabase): ReadonlyMap<string, Value>;
  /** Whether the new year still has what came over where it belongs, as far as that can't be left to the user. */
  isRight?(database: BooksDatabase): boolean;
  /** Brings over what has changed, by its difference: all else was corrected by hand. Names the receivers. */
  carry(carried: readonly Carried<Value>[], context: CarryingOver): void;
}

/** What the old year closes with, as texts: so they are kept, compared and sent between threads. */
export type ClosedRecords = ReadonlyMap<string, string>;

/** One kind of record that a year takes over from the one before it, and in which it follows that year from then on. */
export interface CarriedKind {
  name: string;
  closed(year: ClosedYear): ClosedRecords;
  /** Whether these are the very records that came over last. */
  isKept(database: BooksDatabase, closed: ClosedRecords): boolean;
  carry(closed: ClosedRecords, isKept: boolean, context: CarryingOver): void;
}

export function carriedKind<Value extends object>(kind: KindOfRecord<Value>): CarriedKind {
  const { name } = kind;
  const asTexts = (records: ReadonlyMap<string, Value>): ClosedRecords =>
    new Map([...records].map(([record, value]) => [record, JSON.stringify(value)]));
  return {
    name,
    closed: year => asTexts(kind.closed(year)),
    isKept(database, closed) {
      const kept = keptRecords(database, name);
      return (
        kept.size === closed.size &&
        [...kept].every(([record, { closed: text }]) => closed.get(record) === text) &&
        (kind.isRight?.(database) ?? true)
      );
    },
    carry(closed, isKept, context) {
      const { database } = context.change;
      const kept = isKept
        ? keptRecords(database, name)
        : new Map(
            [...asTexts(kind.opened(database, context.old))].map(([record, closed]) => [
              record,
              { ...NOBODY, closed },
            ]),
          );
      const read = (text: string | undefined): Value | null => (text === undefined ? null : JSON.parse(text));
      const carried = [...new Set([...kept.keys(), ...closed.keys()])].map((record): Carried<Value> => {
        const { closed: before, ...receivers } = { ...NOBODY, ...kept.get(record) };
        const now = closed.get(record);
        const isSame = before === now;
        const came = read(before);
        const isChanged = !isKept || !isSame;
        return { record, ...receivers, before: came, now: isSame ? came : read(now), isChanged };
      });
      kind.carry(carried, context);
      keepRecords(database, name, carried);
    },
  };
}

/** An opening that already is what the old year closes with stays; any other changes by the difference. */
export function followed(own: number, before: number, now: number): number {
  return own === now ? own : own + now - before;
}

/** The fields of a record that the old year has changed. All others stay as the new year has them. */
export function changedFields(before: Row | null, now: Row): Row {
  return Object.fromEntries(Object.entries(now).filter(([field, value]) => value !== before?.[field]));
}

interface KeptRecord extends Receivers {
  closed: string;
}

function keptRecords(database: BooksDatabase, kind: string): Map<string, KeptRecord> {
  const kept = rows<KeptRecord & { record: string }>(
    database,
    'SELECT record, closed, account, item, batch FROM carried_records WHERE kind = ?',
    kind,
  );
  return new Map(kept.map(({ record, ...rest }) => [record, rest]));
}

const KEEP = `
  INSERT INTO carried_records (kind, record, closed, account, item, batch) VALUES (?, ?, ?, ?, ?, ?)
  ON CONFLICT (kind, record) DO UPDATE
  SET closed = excluded.closed, account = excluded.account, item = excluded.item, batch = excluded.batch`;

function keepRecords(database: BooksDatabase, kind: string, carried: readonly Carried<object>[]): void {
  for (const { record, now, isChanged, account, item, batch } of carried) {
    if (!isChanged) continue;
    if (now) run(database, KEEP, kind, record, JSON.stringify(now), account, item, batch);
    else run(database, 'DELETE FROM carried_records WHERE kind = ? AND record = ?', kind, record);
  }
}
