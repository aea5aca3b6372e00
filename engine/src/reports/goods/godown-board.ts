/*
 * Lists stock by item and godown, with its weight or volume and its cases. Balances are first
 * gathered by item and then by godown, leaving out zeros and unwanted godowns. The rows are then
 * read from that map in the order of the item list and, within an item, of the godown list, so the
 * order of the balances doesn't matter.
 */
import type {
  GodownBoardRow,
  StockPoolReport,
} from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import { convert } from '../../figures/convert';
import { godownBalances } from '../../figures/godown-balances';
import { itemsByName } from '../../figures/items-by-name';
import { listGodowns } from '../../stock-pools/godowns';
import { figure, text } from './report-columns';

interface GodownBoardChoice {
  as_on_date: string;
  location: string;
  category_id: string;
}

const COLUMNS = [
  text('item_name', 'Item'),
  text('packing_label', 'Packing'),
  figure('quantity', 'Stock'),
  figure('bulk_quantity', 'Lt / Kg'),
  figure('case_quantity', 'Cases'),
  text('location_name', 'Godown'),
];

/** What lay in each godown when the day began. */
export function godownBoard(
  database: BooksDatabase,
  { as_on_date, location, category_id }: GodownBoardChoice,
): StockPoolReport<GodownBoardRow> {
  // The empty id stands for stock that is in no godown; it comes first and shows a blank name. A
  // balance gets a row only if its godown is in this list.
  const godowns = [{ id: '', name: '' }, ...listGodowns(database)];
  const cases = new Map(
    tuples<[string, number]>(database, 'SELECT id, pieces_per_case FROM stock WHERE pieces_per_case > 0'),
  );
  const held = new Map<string, Map<string, number>>();
  // `before` leaves out the chosen day's own movements.
  for (const { item, location: godown, quantity } of godownBalances(database, { before: as_on_date })) {
    if (!quantity || (location && godown !== location)) continue;
    const ofItem = held.get(item) ?? new Map<string, number>();
    held.set(item, ofItem.set(godown, quantity));
  }
  const rows = itemsByName(database).flatMap(item => {
    const ofItem = held.get(item.id);
    if (!ofItem || (category_id && item.category !== category_id)) return [];
    return godowns.flatMap(({ id, name }) => {
      const quantity = ofItem.get(id);
      if (!quantity) return [];
      // Quantities are in thousandths: 60 units at 24 pieces per case are 60000 / 24 = 2500, shown
      // as 2.5 cases. An item without a case size shows 0.
      const perCase = cases.get(item.id);
      return {
        item_id: item.id,
        item_name: item.name,
        product_name: item.product_name,
        packing_label: item.packing_label,
        location_name: name,
        quantity: units(quantity),
        bulk_quantity: convert(item.packing_factor, quantity),
        case_quantity: perCase ? Math.round(quantity / perCase) / 1000 : 0,
      };
    });
  });
  return {
    columns: COLUMNS,
    rows,
    notes: [],
    date_basis: "Stock before the day's bills",
    quantity_unit: 'units',
  };
}
