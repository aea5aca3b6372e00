import type {
  PurchaseDiscountRow,
  UnallocatedCharge,
} from '@zarvo/native-contract/books/reports/analytics/purchase-discounts';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, unitPrice, units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { convert, convertedUnit } from '../../figures/convert';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';
import { partyDetails } from '../lines/party-details';
import { LINE_VALUE } from './party-products';

const TYPES = ['PIN', 'PR'] as const;

/** Quantities in thousandths, amounts in paise, and the unit as the packing has it. */
type StoredRow = Omit<PurchaseDiscountRow, 'product' | 'converted_quantity' | 'price' | 'net_rate'>;

const COLUMNS = `
  id, invoice_type AS kind, coalesce(party_account, '') AS supplier_id, party_name AS supplier, product_id, date,
  invoice_number, invoice AS invoice_id, batch_number AS batch, expiry, units AS quantity, gross_amount AS gross,
  discount_amount AS discount, cgst_amount AS cgst, sgst_amount AS sgst, igst_amount AS igst, added AS additions,
  deducted AS deductions, ${LINE_VALUE} AS net,
  (SELECT unit FROM packings WHERE packings.id = item_packing) AS converted_unit`;

/** What every purchased or returned line came to, after its discount and with its share of the bill's charges. */
export function purchaseDiscounts(database: BooksDatabase, period: Period): PurchaseDiscountRow[] {
  const items = new Map(itemsByName(database).map(item => [item.id, item]));
  const parties = partyDetails(database);
  const lines = billLines<StoredRow>(
    database,
    { types: TYPES, period },
    COLUMNS,
    "AND line_type = 'ITEM' AND product_id IS NOT NULL ORDER BY date, entry, position",
  );
  return lines.flatMap(line => {
    const item = items.get(line.product_id);
    return item ? discountRow(line, item, parties.get(line.supplier_id)?.name) : [];
  });
}

function discountRow(line: StoredRow, item: NamedItem, supplier = line.supplier): PurchaseDiscountRow {
  const { quantity, gross, net, converted_unit: unit } = line;
  // A copy of the database's row would take longer than all the rest.
  return Object.assign(line, {
    supplier,
    product: item.name,
    converted_unit: convertedUnit(unit ? { quantity: 1, unit } : null),
    quantity: units(quantity),
    converted_quantity: convert(item.packing_factor, quantity),
    price: unitPrice(gross, quantity),
    gross: rupees(gross),
    discount: rupees(line.discount),
    cgst: rupees(line.cgst),
    sgst: rupees(line.sgst),
    igst: rupees(line.igst),
    additions: rupees(line.additions),
    deductions: rupees(line.deductions),
    net: rupees(net),
    net_rate: unitPrice(net, quantity),
  });
}

/** The charges of bills without goods of value: no line could take a share of them. */
export function unallocatedCharges(database: BooksDatabase, period: Period): UnallocatedCharge[] {
  return billLines<UnallocatedCharge>(
    database,
    { types: TYPES, period },
    `invoice_type AS kind, invoice AS invoice_id,
     sum(iif(line_type = 'LESS', -abs(net_amount), net_amount)) / 100.0 AS amount`,
    `GROUP BY invoice
     HAVING max(line_type <> 'ITEM') AND NOT max(line_type = 'ITEM' AND taxable_amount <> 0)`,
  );
}
