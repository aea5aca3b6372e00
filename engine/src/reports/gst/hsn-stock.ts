import type { HsnStockRow } from '@zarvo/native-contract/books/reports/gst/hsn-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { HSN_CODE } from '../../figures/gst-lines';
import { itemsByName } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';
import { categoryNames } from './hsn-summary';

interface SoldItem {
  item: string;
  name: string;
  hsn: string;
  category: string;
  quantity: number;
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
}

/** What was sold of each item under each HSN code, by the items' names; returns are not taken off. */
export function hsnStock(database: BooksDatabase, period: Period): HsnStockRow[] {
  const sold = billLines<SoldItem>(
    database,
    { types: ['SIN'], period },
    `coalesce(product_id, '') AS item, name, ${HSN_CODE} AS hsn, item_category AS category, sum(units) AS quantity,
     sum(taxable_amount) AS taxable, sum(cgst_amount) AS cgst, sum(sgst_amount) AS sgst,
     sum(igst_amount) AS igst`,
    `AND line_type = 'ITEM' GROUP BY product_id, ${HSN_CODE} ORDER BY ${HSN_CODE}`,
  );
  const categories = categoryNames(database);
  const items = new Map(itemsByName(database).map((item, place) => [item.id, { name: item.name, place }]));
  return sold
    .toSorted((a, b) => (items.get(a.item)?.place ?? 0) - (items.get(b.item)?.place ?? 0))
    .map(({ item, name, hsn, category, quantity, taxable, cgst, sgst, igst }) => ({
      product_id: item,
      product: items.get(item)?.name ?? name,
      hsn,
      description: categories.get(category) ?? '',
      quantity: units(quantity),
      taxable: rupees(taxable),
      cgst: rupees(cgst),
      sgst: rupees(sgst),
      igst: rupees(igst),
    }));
}
