/*
 * Lists, finds and saves transfers of an item between godowns or trade channels. Reads share one
 * query and pass through `shownTransfer`, which turns stored thousandths into units and builds the
 * item's name. `saveTransfer` goes the other way: it checks the typed fields, converts them and
 * stores an empty location as null, which the query turns back into an empty string.
 */
import type {
  StockTransfer,
  StockTransferFields,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, row, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { isTooLarge, thousandths, units } from '../figures/amounts';
import { dateInYear, yearBounds } from '../figures/year-bounds';
import { type Change, missingRecord } from '../writing/change';

type StoredTransfer = Omit<StockTransfer, 'item_name'> & { product_name: string; packing_label: string };

/**
 * The packing is a left join so that an item without one still shows its transfers, with an empty
 * label.
 */
const TRANSFERS = `
  SELECT moved.id, moved.product, transfer_date, moved.quantity, coalesce(from_location, '') AS from_location,
    coalesce(to_location, '') AS to_location, from_channel, to_channel, reference, narration,
    product.name AS product_name, coalesce(packing.label, '') AS packing_label
  FROM inventory_stock_transfers moved
  JOIN stock item ON item.id = moved.product
  JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN packings packing ON packing.id = item.packing`;

export function listTransfers(database: BooksDatabase, product: string): StockTransfer[] {
  // An empty product lists the transfers of all items. Those of one day come in the order in which
  // they were entered.
  const found = rows<StoredTransfer>(
    database,
    `${TRANSFERS} WHERE @product = '' OR moved.product = @product ORDER BY transfer_date, moved.rowid`,
    { product },
  );
  return found.map(shownTransfer);
}

/** A saved transfer as the list has it. */
export function findTransfer(database: BooksDatabase, id: string): StockTransfer {
  const found = row<StoredTransfer>(database, `${TRANSFERS} WHERE moved.id = ?`, id);
  if (!found) throw missingRecord();
  return shownTransfer(found);
}

/**
 * The two parts of the name are taken out here, so that only the finished `item_name` reaches the
 * caller.
 */
function shownTransfer({ product_name, packing_label, ...moved }: StoredTransfer): StockTransfer {
  return {
    ...moved,
    item_name: titleCaseItemName(product_name, packing_label),
    quantity: units(moved.quantity),
  };
}

/** More than a godown holds may leave it: what came there may be entered later. */
export function saveTransfer(
  change: Change,
  typed: StockTransferFields,
  id?: string,
): Omit<StockTransfer, 'item_name'> {
  const { from_location, to_location, from_channel, to_channel } = typed;
  // The same godown on both sides is fine as long as the channels differ, since goods can move
  // between pools without leaving their place.
  if (from_location === to_location && from_channel === to_channel) {
    throw new Refusal(400, 'Choose a different godown or pool to move the stock to.');
  }
  // This also catches an id that isn't in the stock table, as it yields no entry type.
  if (value(change.database, 'SELECT entry_type FROM stock WHERE id = ?', typed.product) !== 'ITEM') {
    throw new Refusal(400, 'Choose an item.');
  }
  if (isTooLarge(typed.quantity)) throw new Refusal(400, 'The quantity is too large.');
  const quantity = thousandths(typed.quantity);
  if (!quantity) throw new Refusal(400, 'Enter the date and a quantity more than zero.');
  const row = {
    ...typed,
    transfer_date: dateInYear(yearBounds(change.database), typed.transfer_date),
    quantity,
    from_location: from_location || null,
    to_location: to_location || null,
  };
  if (id) change.update('inventory_stock_transfers', id, row);
  // The quantity is converted back from the stored thousandths, so the answer shows what was saved
  // and not what was typed.
  return { ...typed, id: id ?? change.insert('inventory_stock_transfers', row), quantity: units(quantity) };
}
