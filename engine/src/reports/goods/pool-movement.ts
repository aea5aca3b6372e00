/*
 * Makes a statement of how stock moved through one of two pools in a period, in units or in
 * tonnes. The listed items are chosen first, and the pool figures are fetched for just these. Rows
 * come from the chosen pool alone, while the figures of stock in no pool serve for a remark below
 * the table. A second remark names listed goods that have no weight, so it needs the finished
 * rows. Sorting by page comes last and changes only the order.
 */
import type {
  PoolMovementRow,
  StockPoolReport,
} from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import type { TradeChannel } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { firstNames } from '@zarvo/values/format';
import { roundToKilograms } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { units } from '../../figures/amounts';
import { convert } from '../../figures/convert';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import { type PoolFigures, poolPeriod } from '../../figures/pool-period';
import type { Period } from '../../figures/year-bounds';
import { notInPools } from './outside-pools';
import { figure, text } from './report-columns';

interface PoolMovementChoice {
  category_id: string;
  channel: Exclude<TradeChannel, ''>;
  unit: 'units' | 'tonnes';
  order_by: 'item' | 'page';
}

const COLUMNS = [
  text('register_page', 'Page'),
  text('item_name', 'Item'),
  text('technical_name', 'Technical'),
  figure('opening', 'Opening'),
  figure('inward', 'Inward'),
  figure('transfer_in', 'Trf. in'),
  figure('total', 'Total'),
  figure('outward', 'Outward'),
  figure('transfer_out', 'Trf. out'),
  figure('closing', 'Closing'),
];

/**
 * The statement that the agriculture department asks of a dealer: how each fertiliser moved through one of his two
 * pools.
 */
export function poolMovement(
  database: BooksDatabase,
  period: Period,
  choice: PoolMovementChoice,
): StockPoolReport<PoolMovementRow> {
  const items = itemsByName(database).filter(item => isListed(item, choice.category_id));
  const pools = poolPeriod(
    database,
    period,
    items.map(item => item.id),
  );
  // At most one row per item remains, that of the chosen pool. `pools` itself stays whole, because
  // `notInPools` needs the rows whose pool is empty.
  const figures = new Map(pools.flatMap(row => (row.pool === choice.channel ? [[row.item, row]] : [])));
  const rows = items.flatMap(item => {
    const found = figures.get(item.id);
    return found && hasFigures(found) ? movementRow(item, found, choice.unit) : [];
  });
  return {
    columns: COLUMNS,
    rows: choice.order_by === 'page' ? inPageOrder(database, rows) : rows,
    notes: [...notInPools(items, pools), ...(choice.unit === 'tonnes' ? withoutWeight(items, rows) : [])],
    date_basis: 'By the date of each bill and entry',
    quantity_unit: choice.unit,
  };
}

/** Goods of which no packing says how many kilograms or litres they hold add nothing to the tonnes. */
function withoutWeight(items: readonly Readonly<NamedItem>[], rows: readonly PoolMovementRow[]): string[] {
  // Only items with a row are named; one that has no weight but didn't move or lie in this pool
  // would be a needless remark.
  const listed = new Set(rows.map(({ item_id }) => item_id));
  const names = items.flatMap(({ id, name, packing_factor }) =>
    listed.has(id) && !packing_factor ? name : [],
  );
  return names.length ? [`Without a pack weight, and so without tonnes: ${firstNames(names, 'item')}.`] : [];
}

/** Whether the statement lists an item. Without a chosen category it lists fertilisers, whose pools are inspected. */
function isListed({ category, category_name }: NamedItem, wanted: string): boolean {
  // A chosen category is matched by id, the default by the start of its name in either case:
  // "Fertilizers" and "FERTILISER" both pass.
  return wanted ? category === wanted : category_name.toUpperCase().startsWith('FERT');
}

function hasFigures({ opening, inward, transferIn, outward, transferOut }: PoolFigures): boolean {
  // The closing alone wouldn't do: an item that opened with 10 and sent out 10 closes at 0, yet
  // belongs on the statement. A sum wouldn't do either, as a negative opening could cancel an
  // inward.
  return [opening, inward, transferIn, outward, transferOut].some(quantity => quantity !== 0);
}

function movementRow(item: NamedItem, found: PoolFigures, unit: PoolMovementChoice['unit']): PoolMovementRow {
  // For tonnes, `convert` gives kilograms or litres, which are divided by 1000: 2000 kg show as 2.
  // A litre thus counts as a kilogram.
  const shown = (quantityMilli: number) =>
    unit === 'units'
      ? units(quantityMilli)
      : roundToKilograms(convert(item.packing_factor, quantityMilli) / 1000);
  // The total is added up before it is converted and rounded. In tonnes it may therefore differ
  // slightly from the sum of the rounded columns beside it.
  return {
    item_id: item.id,
    item_name: item.name,
    register_page: item.register_page,
    technical_name: item.technical_name,
    opening: shown(found.opening),
    inward: shown(found.inward),
    transfer_in: shown(found.transferIn),
    total: shown(found.opening + found.inward + found.transferIn),
    outward: shown(found.outward),
    transfer_out: shown(found.transferOut),
    closing: shown(found.closing),
  };
}

/** The rows in the order of the register's pages; items without a page come last. */
function inPageOrder(database: BooksDatabase, rows: PoolMovementRow[]): PoolMovementRow[] {
  const sequences = new Map(
    tuples<[string, number]>(
      database,
      'SELECT id, register_sequence FROM stock WHERE register_sequence <> 0',
    ),
  );
  // A finite number is used for items without a sequence, since two of them must give a difference
  // of 0 and so pass on to the next comparison; infinity would give NaN.
  const place = ({ item_id }: PoolMovementRow) => sequences.get(item_id) ?? Number.MAX_SAFE_INTEGER;
  // Sequence decides first, then having a page at all, then the page as text. Rows that tie in all
  // three keep their order by item, because the sort is stable. `toSorted` leaves the given array
  // as it was.
  return rows.toSorted(
    (a, b) =>
      place(a) - place(b) ||
      Number(!a.register_page) - Number(!b.register_page) ||
      compareText(a.register_page, b.register_page),
  );
}
