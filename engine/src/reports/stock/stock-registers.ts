/*
 * Builds the dated stock registers, one item at a time. `stockRegister` picks the items, fetches
 * their openings, moves and registrations, and yields those that have something to show.
 * `registerEntries` cuts an item's moves into days and each day into rows, as the `RegisterKind`
 * tells; `movedOf` adds up a row's quantities and `registerEntry` joins them with its texts. A new
 * register is thus a new entry in `REGISTERS`, not a new path through the code.
 */
import {
  type RegisterEntry,
  type RegisterItem,
  type RegisterPart,
  THIRDS,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { units } from '../../figures/amounts';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import { keptFigure } from '../../figures/kept-figures';
import { askedPeriod } from '../../figures/year-bounds';
import { type MoveChoice, openingStock, type RegisterMove, registerMoves } from './register-moves';
import { bookTexts, formTexts, insecticideTexts, type RegisterTexts, TEXTS } from './register-texts';

interface RegisterChoice {
  start_date: string;
  end_date: string;
  category?: string | undefined;
  third?: RegisterPart | undefined;
  summary?: boolean;
  with_technical?: boolean;
}

/** What sets one register apart from the others. */
export interface RegisterKind {
  pool: 'all' | 'retail';
  /** Elsewhere the sales of a day are a quantity alone. */
  namesSales: boolean;
  /** Movements of a day with the same answer stand in one row. */
  rowOf(move: RegisterMove, summary: boolean): string;
  texts(moves: readonly RegisterMove[], summary: boolean): RegisterTexts;
}

/**
 * A move without a bill's id falls back on its number. The batch is part of the key, so one bill
 * with two batches gives two rows.
 */
const ofOneBill = ({ kind, invoice_id, number, batch }: RegisterMove) =>
  `${kind}:${invoice_id || number}:${batch}`;

const BOOK = {
  namesSales: false,
  // The batch is left out for sales, so a day's sales make one row whatever they were taken from.
  rowOf: move => (move.kind === 'sales' ? move.kind : ofOneBill(move)),
  texts: bookTexts,
} satisfies Partial<RegisterKind>;

export const REGISTERS = {
  appendixB: {
    pool: 'all',
    namesSales: true,
    // In the summary a day's sales are joined by batch: three bills from two batches give two
    // rows.
    rowOf: (move, summary) =>
      move.kind === 'sales' && summary ? `${move.kind}:${move.batch}` : ofOneBill(move),
    texts: insecticideTexts,
  },
  formN: { pool: 'all', namesSales: false, rowOf: () => '', texts: formTexts },
  stock: { ...BOOK, pool: 'all' },
  retail: { ...BOOK, pool: 'retail' },
} satisfies Record<string, RegisterKind>;

/** The dated registers that the law asks of a dealer: each item with what moved it, in the order of the days. */
export function* stockRegister(
  database: BooksDatabase,
  register: RegisterKind,
  { category, third, summary = false, with_technical = false, ...days }: RegisterChoice,
): Generator<RegisterItem> {
  // Filtered before `partOf` cuts, so the parts divide the items asked for and not the whole list.
  const all = itemsByName(database).filter(
    item => (!category || item.category === category) && (!with_technical || item.technical_name !== ''),
  );
  const items = third ? partOf(all, third) : all;
  const choice: MoveChoice = {
    period: askedPeriod(days),
    items: items.map(({ id }) => id),
    pool: register.pool,
    namesSales: register.namesSales && (summary ? 'bills' : 'buyers'),
  };
  const openings = openingStock(database, choice);
  const movesOf = registerMoves(database, choice);
  const registrations = registrationsOf(database);
  for (const item of items) {
    const opening = openings.get(item.id) ?? 0;
    const entries = registerEntries(movesOf(item.id), register, summary);
    // An opening below zero counts as something to show. Because the parts are cut before this
    // test, a part may yield fewer items than it was given.
    if (opening || entries.length) {
      yield registerItem(item, opening, entries, registrations.get(item.id));
    }
  }
}

/** Some of them may not have moved, and a screen has room for some thirty lines. */
const FIRST_ITEMS = 20;

function partOf<Item>(items: readonly Item[], part: RegisterPart): Item[] {
  if (part === 'beginning') return items.slice(0, FIRST_ITEMS);
  // Rounded up so that no item is left over: ten items in three parts give 4, 4 and 2.
  const length = Math.ceil(items.length / THIRDS.length);
  const start = THIRDS.indexOf(part) * length;
  return items.slice(start, start + length);
}

function registerEntries(
  moves: readonly RegisterMove[],
  { rowOf, texts }: RegisterKind,
  summary: boolean,
): RegisterEntry[] {
  const entries: RegisterEntry[] = [];
  // Each turn takes the run of moves that share a date, so the moves must come in date order; a
  // date that came back later would get rows of its own.
  for (let start = 0, end = 0; start < moves.length; start = end) {
    while (moves[end]?.date === moves[start]?.date && end < moves.length) end += 1;
    const day = moves.slice(start, end);
    // Most days have one movement alone.
    const parts = day.length === 1 ? [day] : groupBy(day, move => rowOf(move, summary)).values();
    for (const together of parts) {
      const moved = movedOf(together);
      // An allocation may have taken all of a bill's goods out of the pool.
      if (KINDS.some(kind => moved[kind])) {
        entries.push(registerEntry(together, moved, texts(together, summary)));
      }
    }
  }
  return entries;
}

/**
 * Turns signed moves into positive figures: a sale of -4000 counts as 4000 sold.
 */
const SIGNS = { purchases: 1, sales_returns: 1, sales: -1, purchase_returns: -1, leakage: -1 } as const;
const KINDS = ['purchases', 'sales_returns', 'sales', 'purchase_returns', 'leakage'] as const;

type Moved = Record<(typeof KINDS)[number], number>;

const NOT_MOVED: Moved = { purchases: 0, sales_returns: 0, sales: 0, purchase_returns: 0, leakage: 0 };

function movedOf(moves: readonly RegisterMove[]): Moved {
  // A copy, since the sums are written into it and `NOT_MOVED` serves every row.
  const moved = { ...NOT_MOVED };
  for (const { kind, quantity } of moves) moved[kind] += SIGNS[kind] * quantity;
  return moved;
}

function registerEntry(
  [first, ...others]: readonly RegisterMove[],
  moved: Moved,
  texts: RegisterTexts,
): RegisterEntry {
  // A row made of several bills gets no `invoice_id`, as it could lead to one of them alone. A
  // single move passes, because `every` holds for an empty list.
  const isOneBill = others.every(move => move.invoice_id === first?.invoice_id);
  const entry: RegisterEntry = { date: first?.date ?? '' };
  // Kinds that did not move are left out, not set to zero; `seedEntry` fills them in with 0 when
  // it reads an entry.
  for (const kind of KINDS) if (moved[kind]) entry[kind] = units(moved[kind]);
  if (isOneBill && first?.invoice_id) entry.invoice_id = first.invoice_id;
  for (const name of TEXTS) if (texts[name]) entry[name] = texts[name];
  return entry;
}

type Registration = Pick<
  RegisterItem,
  'cib_registration_number' | 'cib_registration_date' | 'manufacturer_name' | 'manufacturer_short_name'
>;

/**
 * Its keys are also the columns that `registrationsOf` selects, so a key added here must be a
 * column of the joined tables.
 */
const NO_REGISTRATION: Registration = {
  cib_registration_number: '',
  cib_registration_date: '',
  manufacturer_name: '',
  manufacturer_short_name: '',
};

function registrationsOf(database: BooksDatabase): ReadonlyMap<string, Registration> {
  return keptFigure(database, 'registrations', () => {
    // The inner join leaves out items without a matching group. Their lookup gives undefined, and
    // `registerItem` then falls back on the empty texts of `NO_REGISTRATION`.
    const list = rows<Registration & { id: string }>(
      database,
      `SELECT item.id, ${Object.keys(NO_REGISTRATION).join(', ')}
       FROM stock item JOIN stock_groups product ON product.id = item."group"`,
    );
    return new Map(list.map(({ id, ...registration }) => [id, registration]));
  });
}

function registerItem(
  item: NamedItem,
  opening: number,
  entries: RegisterEntry[],
  registration = NO_REGISTRATION,
): RegisterItem {
  return {
    item_id: item.id,
    item_name: item.name,
    company_name: item.company_name,
    technical_name: item.technical_name,
    register_page: item.register_page,
    ...registration,
    opening_stock: units(opening),
    entries,
  };
}
