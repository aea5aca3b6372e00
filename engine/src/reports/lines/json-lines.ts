import type { BooksDatabase } from '@zarvo/service/database';
import { type BillLineChoice, billLines } from '../../figures/bill-lines';

// A large shop has more than 100,000 lines in a year. The database writes them as JSON itself: building the rows here
// would take several times as long.

export interface JsonLine {
  /** The day on which the books take the bill. */
  date: string;
  /** Ids; empty without an item or an account. */
  item: string;
  party: string;
  /** As the bill has it. */
  place: string;
  /** What the caller chooses or sorts by. */
  key: string;
  text: string;
}

type Columns = Readonly<Record<string, string>>;

interface LineCondition {
  /** SQL that begins with AND; `values` are bound to its names. */
  condition?: string;
  values?: Record<string, string | number>;
  /** The SQL of each line's `key`. */
  key?: string;
}

/** The item lines of bills by date, number and place on the bill; `columns` are SQL by the names they get. */
export function jsonLines(
  database: BooksDatabase,
  choice: BillLineChoice,
  columns: Columns,
  { condition = '', values = {}, key = "''" }: LineCondition = {},
): JsonLine[] {
  const tail = `AND line_type = 'ITEM' ${condition} ORDER BY date, series_number, entry, position`;
  return billLines<JsonLine>(
    database,
    choice,
    `date, coalesce(product_id, '') AS item, coalesce(party_account, '') AS party,
     coalesce(party_place, '') AS place, ${key} AS key, ${jsonObject(columns)} AS text`,
    tail,
    values,
  );
}

function jsonObject(columns: Columns): string {
  const pairs = Object.entries(columns).map(([name, sql]) => `'${name}', ${sql}`);
  return `json_object(${pairs.join(', ')})`;
}

export interface SaleBillChoice {
  payment_mode?: 'cash' | 'credit' | undefined;
  registration?: 'registered' | 'unregistered' | undefined;
}

/** How `billLines` is asked for the filters of sales. */
export function saleBills({ payment_mode, registration }: SaleBillChoice): Partial<BillLineChoice> {
  return {
    ...(payment_mode && { paymentMode: payment_mode }),
    ...(registration && { isRegistered: registration === 'registered' }),
  };
}
