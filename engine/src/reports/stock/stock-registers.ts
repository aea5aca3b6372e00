import type {
  RegisterEntry,
  RegisterOpening,
  RegisterRow,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import { groupBy } from '../../figures/group-by';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import { askedPeriod } from '../../figures/year-bounds';
import { openingStock, type RegisterMove, registerMoves } from './register-moves';
import { bookTexts, formTexts, insecticideTexts, type RegisterTexts } from './register-texts';

interface RegisterChoice {
  start_date: string;
  end_date: string;
  category?: string | undefined;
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

const ofOneBill = ({ kind, invoice_id, number, batch }: RegisterMove) =>
  `${kind}:${invoice_id || number}:${batch}`;

const BOOK = {
  namesSales: false,
  rowOf: move => (move.kind === 'sales' ? move.kind : ofOneBill(move)),
  texts: bookTexts,
} satisfies Partial<RegisterKind>;

export const REGISTERS = {
  appendixB: {
    pool: 'all',
    namesSales: true,
    rowOf: (move, summary) =>
      move.kind === 'sales' && summary ? `${move.kind}:${move.batch}` : ofOneBill(move),
    texts: insecticideTexts,
  },
  formN: { pool: 'all', namesSales: false, rowOf: () => '', texts: formTexts },
  stock: { ...BOOK, pool: 'all' },
  retail: { ...BOOK, pool: 'retail' },
} satisfies Record<string, RegisterKind>;

/** The dated registers that the law asks of a dealer: an opening row for each item, then its days. */
export function stockRegister(
  database: BooksDatabase,
  register: RegisterKind,
  { category, summary = false, with_technical = false, ...days }: RegisterChoice,
): RegisterRow[] {
  const items = itemsByName(database).filter(
    item => (!category || item.category === category) && (!with_technical || item.technical_name !== ''),
  );
  const { pool, namesSales } = register;
  const choice = { period: askedPeriod(days), items: items.map(({ id }) => id), pool, namesSales };
  const openings = openingStock(database, choice);
  const moves = groupBy(registerMoves(database, choice), move => move.item);
  const registrations = registrationsOf(database);

  return items.flatMap(item => {
    const entries = groupBy(
      moves.get(item.id) ?? [],
      move => `${move.date}:${register.rowOf(move, summary)}`,
    );
    let balance = openings.get(item.id) ?? 0;
    const opening = openingRow(item, balance, registrations.get(item.id));
    const days: RegisterEntry[] = [];
    for (const together of entries.values()) {
      const moved = movedOf(together);
      // An allocation may have taken all of a bill's goods out of the pool.
      if (KINDS.every(kind => !moved[kind])) continue;
      const closing = KINDS.reduce((sum, kind) => sum + SIGNS[kind] * moved[kind], balance);
      days.push(registerEntry(together, moved, { balance, closing }, register.texts(together, summary)));
      balance = closing;
    }
    return opening.opening_stock || days.length ? [opening, ...days] : [];
  });
}

const SIGNS = { purchases: 1, sales_returns: 1, sales: -1, purchase_returns: -1, leakage: -1 } as const;
const KINDS = ['purchases', 'sales_returns', 'sales', 'purchase_returns', 'leakage'] as const;

type Moved = Record<(typeof KINDS)[number], number>;

const NOT_MOVED: Moved = { purchases: 0, sales_returns: 0, sales: 0, purchase_returns: 0, leakage: 0 };

function movedOf(moves: readonly RegisterMove[]): Moved {
  const moved = { ...NOT_MOVED };
  for (const { kind, quantity } of moves) moved[kind] += SIGNS[kind] * quantity;
  return moved;
}

function registerEntry(
  [first, ...others]: readonly RegisterMove[],
  moved: Moved,
  { balance, closing }: { balance: number; closing: number },
  texts: RegisterTexts,
): RegisterEntry {
  const isOneBill = others.every(move => move.invoice_id === first?.invoice_id);
  return {
    item_id: first?.item ?? '',
    date: first?.date ?? '',
    opening_stock: units(balance),
    purchases: units(moved.purchases),
    sales_returns: units(moved.sales_returns),
    sales: units(moved.sales),
    purchase_returns: units(moved.purchase_returns),
    leakage: units(moved.leakage),
    closing_stock: units(closing),
    invoice_id: (isOneBill && first?.invoice_id) || '',
    ...texts,
  };
}

type Registration = Pick<
  RegisterOpening,
  'cib_registration_number' | 'cib_registration_date' | 'manufacturer_name' | 'manufacturer_short_name'
>;

const NO_REGISTRATION: Registration = {
  cib_registration_number: '',
  cib_registration_date: '',
  manufacturer_name: '',
  manufacturer_short_name: '',
};

function registrationsOf(database: BooksDatabase): ReadonlyMap<string, Registration> {
  const list = rows<Registration & { id: string }>(
    database,
    `SELECT item.id, ${Object.keys(NO_REGISTRATION).join(', ')}
     FROM stock item JOIN stock_groups product ON product.id = item."group"`,
  );
  return new Map(list.map(({ id, ...registration }) => [id, registration]));
}

function openingRow(item: NamedItem, quantity: number, registration = NO_REGISTRATION): RegisterOpening {
  return {
    item_name: item.name,
    company_name: item.company_name,
    technical_name: item.technical_name,
    register_page: item.register_page,
    ...registration,
    item_id: item.id,
    date: '',
    opening_stock: units(quantity),
    ...NOT_MOVED,
    closing_stock: units(quantity),
    invoice_id: '',
    ...bookTexts([]),
  };
}
