/*
 * Writes purchased and returned lines as JSON text, and sums for each bill the charges that its
 * lines do not carry. SQL writes the fields that come from the line itself; the fields that depend
 * on the item's packing are worked out here and joined to the front of that text.
 */
import type {
  PurchaseDiscountRow,
  UnallocatedCharge,
} from '@zarvo/native-contract/books/reports/analytics/purchase-discounts';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { billLines } from '../../figures/bill-lines';
import { convert, convertedUnit } from '../../figures/convert';
import { CHARGED, CHARGED_DISCOUNT, CHARGED_GROSS } from '../../figures/gst-lines';
import { itemsByName } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';
import { jsonLines } from '../lines/json-lines';
import { LINE_VALUE } from './party-products';

const TYPES = ['PIN', 'PR'] as const;

/**
 * The compiler demands SQL below for any field of the row that is not named here.
 */
type OfItem = 'product' | 'converted_unit' | 'converted_quantity';

/** SQL for an amount per unit; 0 for a line without units. */
const perUnit = (paise: string) => `coalesce(round(${paise} * 10.0 / nullif(units, 0), 6), 0)`;

/**
 * Paise times 10 over thousandths gives rupees per unit: 5000 paise for 2000 thousandths is 50000
 * / 2000 = 25. The decimal divisors matter, because SQLite would cut 2500 / 1000 to 2.
 */
const COLUMNS: Record<Exclude<keyof PurchaseDiscountRow, OfItem>, string> = {
  id: 'id',
  kind: 'invoice_type',
  supplier_id: "coalesce(party_account, '')",
  supplier: `coalesce((SELECT display_name FROM accounts_master WHERE accounts_master.id = party_account), party_name)`,
  product_id: 'product_id',
  date: 'date',
  invoice_number: 'invoice_number',
  invoice_id: 'invoice',
  batch: 'batch_number',
  expiry: 'expiry',
  quantity: 'units / 1000.0',
  price: perUnit(CHARGED_GROSS),
  gross: `${CHARGED_GROSS} / 100.0`,
  discount: `${CHARGED_DISCOUNT} / 100.0`,
  cgst: `${CHARGED.charged_cgst} / 100.0`,
  sgst: `${CHARGED.charged_sgst} / 100.0`,
  igst: `${CHARGED.charged_igst} / 100.0`,
  additions: 'added / 100.0',
  deductions: 'deducted / 100.0',
  net: `${LINE_VALUE} / 100.0`,
  net_rate: perUnit(LINE_VALUE),
};

/**
 * A `PurchaseDiscountRow` as JSON for every purchased or returned line: what it cost after its discount and with its
 * share of the bill's charges.
 */
export function purchaseDiscounts(database: BooksDatabase, period: Period): string[] {
  // The key carries the units beside the text, so the conversion below need not parse the JSON.
  const lines = jsonLines(database, { types: TYPES, period }, COLUMNS, {
    condition: 'AND product_id IS NOT NULL',
    key: 'CAST(units AS TEXT)',
  });
  const packings = new Map(
    tuples<[item: string, unit: string]>(
      database,
      'SELECT stock.id, unit FROM stock JOIN packings ON packings.id = stock.packing',
    ),
  );
  const items = new Map(
    itemsByName(database).map(({ id, name: product, packing_factor }) => {
      const unit = packings.get(id);
      const converted_unit = convertedUnit(unit ? { quantity: 1, unit } : null);
      // Without its closing brace this text can take more fields. It is made once per item and
      // used again for its lines.
      return [id, { packing_factor, texts: JSON.stringify({ product, converted_unit }).slice(0, -1) }];
    }),
  );
  return lines.flatMap(({ item, key, text }) => {
    const known = items.get(item);
    if (!known) return [];
    const converted = convert(known.packing_factor, Number(key));
    // For 5 converted units this joins {"product":"A","converted_unit":"B" with
    // ,"converted_quantity":5, and the line's text without its opening brace.
    return `${known.texts},"converted_quantity":${converted},${text.slice(1)}`;
  });
}

/** What of a bill's charges no line has a share of: its goods have no value, or the charges are no cost. */
export function unallocatedCharges(database: BooksDatabase, period: Period): UnallocatedCharge[] {
  // Shares on the lines cancel the charges: a charge of 10000 paise with 6000 added to lines
  // leaves -6000 + 10000 = 4000, or 40 rupees. A bill whose charges are fully shared comes to 0
  // and is dropped.
  return billLines<UnallocatedCharge>(
    database,
    { types: TYPES, period },
    `invoice_type AS kind, invoice AS invoice_id,
     sum(CASE line_type WHEN 'ITEM' THEN deducted - added WHEN 'LESS' THEN -abs(net_amount) ELSE net_amount END)
       / 100.0 AS amount`,
    'GROUP BY invoice HAVING amount <> 0',
  );
}
