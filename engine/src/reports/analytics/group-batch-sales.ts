/*
 * Lists the sales of one product group from two sources: lines of bills, which the query limits to
 * the group, and delivered goods without a bill, which are limited here. Both are brought to one
 * stored shape first, so that a single last step can name the party and the item and convert the
 * quantity. Billed lines come first and deliveries after them; the two aren't merged by date.
 */
import type { GroupBatchSale } from '@zarvo/native-contract/books/reports/analytics/group-batch-sales';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { itemsById } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';
import { partyDetails } from '../lines/party-details';
import { unbilledLines } from './party-products';

/**
 * Here the quantity is still as stored, and the party is its account, or empty without one. The
 * account only serves to find the name and is taken off at the end.
 */
type StoredSale = Omit<GroupBatchSale, 'product_name' | 'packing'> & { party: string };

const COLUMNS = `
  id, product_id, coalesce(party_account, '') AS party, party_name, invoice_number,
  series || series_number AS book_reference, invoice AS invoice_id, date, batch_number AS batch, manufactured, expiry,
  units AS quantity`;

/** Every sale of a product's packings, together with the goods that were delivered and aren't billed yet. */
export function groupBatchSales(
  database: BooksDatabase,
  period: Period,
  { group_id, ...choice }: SaleBillChoice & { group_id: string },
): GroupBatchSale[] {
  const billed = billLines<StoredSale>(
    database,
    { types: ['SIN'], period, ...saleBills(choice) },
    COLUMNS,
    `AND line_type = 'ITEM' AND product_id IN (SELECT id FROM stock WHERE "group" = @group)
     ORDER BY date, series_number, entry, position`,
    { group: group_id },
  );
  const items = itemsById(database);
  // Unbilled lines come for all products, so each is checked against this set of the group's
  // items.
  const ofGroup = new Set(
    rows<{ id: string }>(database, 'SELECT id FROM stock WHERE "group" = ?', group_id).map(({ id }) => id),
  );
  // Each delivery becomes one sale or nothing. Its empty invoice number and id tell that there is
  // no bill to open, and the delivery's own reference stands in for the book's.
  const delivered = unbilledLines(database, period, ['SIN'], choice).flatMap(([, goods]): StoredSale[] =>
    ofGroup.has(goods.item)
      ? [
          {
            id: goods.id,
            product_id: goods.item,
            party: goods.party_account,
            party_name: goods.party_name,
            invoice_number: '',
            book_reference: goods.reference,
            invoice_id: '',
            date: goods.date,
            batch: goods.batch,
            manufactured: '',
            expiry: '',
            quantity: goods.units,
          },
        ]
      : [],
  );
  const parties = partyDetails(database);
  // The account's name goes before the one on the document. A name of blanks counts as none and
  // becomes Cash, which is why it is trimmed before the choice.
  return [...billed, ...delivered].map(({ party, quantity, ...sale }) => {
    const item = items.get(sale.product_id);
    return {
      ...sale,
      party_name: parties.get(party)?.name ?? (sale.party_name.trim() || 'Cash'),
      product_name: item?.name ?? '',
      packing: item?.packing_label ?? '',
      quantity: units(quantity),
    };
  });
}
