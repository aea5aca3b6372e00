import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { units } from '../figures/amounts';
import { type Period, yearBounds } from '../figures/year-bounds';
import { missingRecord } from '../writing/change';

type StoredMovement = Omit<
  ListedInventoryMovement,
  'item_name' | 'pending_quantity' | 'invoice_allocations' | 'stock_locations'
> & {
  product_name: string;
  packing_label: string;
  invoices: string;
  places: string;
};

/** The item's stock without a batch goes by an empty batch id. */
const MOVEMENTS = `
  SELECT goods.id, goods.product, iif(batch.number = '', '', batch.id) AS stock_batch,
    coalesce(goods.party_account, '') AS party_account,
    coalesce(nullif(party.display_name, ''), party.trade_name, goods.party_name) AS party_name,
    goods.movement_type, goods.business_purpose, goods.movement_date, goods.quantity_change, goods.reference,
    goods.document_reference, goods.narration, item.sku, batch.number AS batch_number,
    batch.manufacturing_date AS manufactured, batch.expiry_date AS expiry, goods.unit_cost,
    goods.quoted_unit_price, goods.price_tax_basis, goods.quantity_conversion_factor, goods.converted_unit,
    goods.conversion_precision, goods.case_quantity, goods.pieces_per_case, goods.conversion_basis,
    product.name AS product_name, coalesce(packing.label, '') AS packing_label,
    (SELECT total(taken.quantity) FROM invoice_goods_allocations taken
     JOIN invoice_items line ON line.id = taken.invoice_item
     WHERE taken.movement = goods.id AND line.invoice <> @except) AS allocated_quantity,
    (SELECT json_group_array(json_object('invoice_id', bill.id, 'invoice_number', bill.invoice_number)
                             ORDER BY bill.entry)
     FROM (SELECT DISTINCT line.invoice FROM invoice_goods_allocations taken
           JOIN invoice_items line ON line.id = taken.invoice_item WHERE taken.movement = goods.id) AS taking
     JOIN invoice_master bill ON bill.id = taking.invoice) AS invoices,
    (SELECT json_group_array(json_object('location', location, 'quantity', quantity / 1000.0) ORDER BY rowid)
     FROM inventory_stock_allocations
     WHERE source_id = goods.id AND source_type = 'inventory_movement' AND location IS NOT NULL) AS places
  FROM inventory_movements goods
  JOIN stock item ON item.id = goods.product
  JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN packings packing ON packing.id = item.packing
  JOIN stock_batches batch ON batch.id = goods.stock_batch
  LEFT JOIN accounts_master party ON party.id = goods.party_account`;

/**
 * Goods in and out by day, with what bills took of them. From the year's first day on, those that last year left to be
 * billed are among them.
 */
export function listMovements(
  database: BooksDatabase,
  query: {
    from?: string | undefined;
    to?: string | undefined;
    product: string;
    unbilled_of?: string;
    exclude_invoice?: string;
  },
): ListedInventoryMovement[] {
  const year = yearBounds(database);
  const { from = year.start, to = year.end } = query;
  const period: Period = { start: from > year.start ? from : '', end: to };
  const found = rows<StoredMovement>(
    database,
    `${MOVEMENTS} WHERE goods.movement_date BETWEEN @start AND @end AND (@product = '' OR goods.product = @product)
       AND (@party = '' OR coalesce(goods.party_account, @party) = @party
         AND abs(goods.quantity_change) > allocated_quantity)
     ORDER BY goods.movement_date, goods.entry`,
    {
      ...period,
      product: query.product,
      party: query.unbilled_of ?? '',
      except: query.exclude_invoice ?? '',
    },
  );
  return found.map(shownMovement);
}

/** A saved entry as the list has it. */
export function findMovement(database: BooksDatabase, id: string): ListedInventoryMovement {
  const found = row<StoredMovement>(database, `${MOVEMENTS} WHERE goods.id = @id`, {
    id,
    except: '',
  });
  if (!found) throw missingRecord();
  return shownMovement(found);
}

function shownMovement({
  product_name,
  packing_label,
  invoices,
  places,
  ...row
}: StoredMovement): ListedInventoryMovement {
  return {
    ...row,
    item_name: titleCaseItemName(product_name, packing_label),
    quantity_change: units(row.quantity_change),
    case_quantity: units(row.case_quantity),
    allocated_quantity: units(row.allocated_quantity),
    pending_quantity: units(Math.abs(row.quantity_change) - row.allocated_quantity),
    invoice_allocations: JSON.parse(invoices),
    stock_locations: JSON.parse(places),
  };
}
