/*
 * Reads one stored document and turns it into the form in which it is shown and edited. The
 * header, party, lines, goods and godowns come from separate queries, and the last two are joined
 * to the lines by line id. Stored whole amounts and quantities are converted on the way out, and
 * missing references of a line become empty texts. Every list has a fixed order, because two
 * readings of an unchanged document must give the same text.
 */
import type { GoodsAllocation } from '@zarvo/native-contract/books/document-fields';
import type {
  IrnDetails,
  SavedCharge,
  SavedInvoice,
  SavedInvoiceLine,
  StockLocation,
} from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { rupees, unitPrice, units } from '../figures/amounts';
import { TAKEN_GOODS_NUMBER } from '../figures/goods-number';
import { CHARGED_GROSS } from '../figures/gst-lines';
import { lineCost } from '../figures/line-cost';
import type { StoredLine } from './invoice-lines';
import { readPartyDetails } from './party-details';

/**
 * These names serve twice: as columns in the query and as the figures that readInvoice converts to
 * rupees. A name added here must therefore be a column that the query can find without a table
 * before it, and a key of SavedInvoice as well.
 */
const TOTALS = [
  'discount_amount',
  'taxable_amount',
  'cgst_amount',
  'sgst_amount',
  'igst_amount',
  'other_additions',
  'other_deductions',
  'round_off',
  'net_amount',
] as const satisfies readonly (keyof SavedInvoice)[];

type Total = (typeof TOTALS)[number];
type HeaderText =
  | 'id'
  | 'invoice_number'
  | 'series'
  | 'document_series'
  | 'invoice_date'
  | 'posting_date'
  | 'due_date'
  | 'delivery_date'
  | 'payment_mode'
  | 'settlement_account'
  | 'broker_account'
  | 'trade_channel'
  | 'transport'
  | 'vehicle_number'
  | 'debit_account'
  | 'credit_account';

type Header = Pick<SavedInvoice, HeaderText | Total | 'invoice_type' | 'series_number'>;

/**
 * The row as the database gives it: flags are numbers, and irn is JSON text, or null for a
 * document without such details.
 */
interface StoredInvoice extends Header {
  party: string;
  ship_to_party: string | null;
  self_details_id: string;
  is_igst: number;
  party_has_gstin: number;
  irn: string | null;
}

/**
 * The LEFT JOIN keeps a document that has no row in irn_details. The copy of what was asked of the
 * portal is cut out of the details here, while the rest of asked stays.
 */
const INVOICE = `
  SELECT bill.id, invoice_type, invoice_number, series, series_number, document_series, invoice_date, posting_date,
    due_date, delivery_date, payment_mode, coalesce(settlement_account, '') AS settlement_account,
    coalesce(broker_account, '') AS broker_account, trade_channel, transport, vehicle_number,
    coalesce(debit_account, '') AS debit_account, coalesce(credit_account, '') AS credit_account, party,
    ship_to_party, self_details_id, is_igst, party_has_gstin, json_remove(irn.details, '$.asked.document') AS irn,
    ${TOTALS.join(', ')}
  FROM invoice_master bill LEFT JOIN irn_details irn ON irn.invoice = bill.id
  WHERE bill.id = ?`;

/** Which documents keep their charges without GST apart from their lines. */
const BILLS: ReadonlySet<string> = new Set(['SIN', 'PIN', 'SR', 'PR']);
/**
 * For these two unitCost starts from the cost without GST; the other two bills, SIN and SR, start
 * from the net amount.
 */
const PURCHASES: ReadonlySet<string> = new Set(['PIN', 'PR']);

/**
 * A document with all that was stored with it, and nothing else: an edit compares two readings as whole texts, and
 * any difference would mean that somebody changed the document meanwhile.
 */
export function readInvoice(database: BooksDatabase, id: string): SavedInvoice {
  const stored = row<StoredInvoice>(database, INVOICE, id);
  // A missing document is an ordinary case and gets a refusal that the user can act on; a document
  // without its party is broken data and throws a plain error below.
  if (!stored) throw new Refusal(404, 'This document was deleted meanwhile. Go back and refresh the list.');
  // Whatever stays in header goes out unchanged, so the columns that need another form or name are
  // taken out first.
  const { party, ship_to_party, self_details_id, is_igst, party_has_gstin, irn, ...header } = stored;
  const party_details = readPartyDetails(database, party);
  if (!party_details) throw new Error(`The document ${id} has no party.`);

  const lines = readLines(database, id);
  const isCharge = ({ line_type }: StoredLine) => line_type === 'ADD' || line_type === 'LESS';
  // On the four bill types, ADD and LESS lines leave the items and become other_charges. On notes
  // and other documents the list stays empty, so such lines are shown among the items.
  const charges = BILLS.has(header.invoice_type) ? lines.filter(isCharge) : [];
  const goods = goodsByLine(database, id);
  const godowns = godownsByLine(database, id);
  // The converted totals have the same names as the raw ones in header and must be spread after
  // it, or the stored figures would go out.
  const totals = Object.fromEntries(TOTALS.map(total => [total, rupees(header[total])]));
  // The gross amount leaves out ADD and LESS lines for every type, even where they are shown as
  // items. The sum is taken in stored units and converted once at the end.
  const taxed = lines.filter(line => !isCharge(line));
  return {
    ...header,
    ...(totals as Pick<SavedInvoice, Total>),
    gross_amount: rupees(taxed.reduce((sum, { charged_gross }) => sum + charged_gross, 0)),
    is_igst: is_igst === 1,
    party_has_gstin: party_has_gstin === 1,
    party_details,
    ship_to_party_id: ship_to_party ?? '',
    ship_to_party_details: ship_to_party ? readPartyDetails(database, ship_to_party) : null,
    self_details: self_details_id ? { id: self_details_id } : null,
    irn_details: irn ? (JSON.parse(irn) as IrnDetails) : null,
    items: lines
      .filter(line => !charges.includes(line))
      .map(line => ({
        ...shownLine(line, header.invoice_type),
        goods_allocations: goods.get(line.id) ?? [],
        stock_locations: godowns.get(line.id) ?? [],
      })),
    other_charges: charges.map(shownCharge),
  };
}

type PlacedLine = StoredLine & { invoice: string; position: number; charged_gross: number };

/**
 * The join brings the document's type and party_has_gstin within reach of the CHARGED_GROSS
 * expression. Items and charges both keep the order by position, since they are only filtered
 * afterwards.
 */
const LINES = `
  SELECT line.*, ${CHARGED_GROSS} AS charged_gross
  FROM invoice_items line JOIN (SELECT id AS bill, invoice_type, party_has_gstin FROM invoice_master) ON bill = invoice
  WHERE invoice = ? ORDER BY position`;

function readLines(database: BooksDatabase, invoice: string): PlacedLine[] {
  return rows<PlacedLine>(database, LINES, invoice);
}

const AMOUNTS = [
  'entered_amount',
  'discount_amount',
  'taxable_amount',
  'cgst_amount',
  'sgst_amount',
  'igst_amount',
  'net_amount',
] as const satisfies readonly (keyof StoredLine)[];

const REFERENCES = [
  'product_id',
  'category_id',
  'batch_id',
  'account',
  'cgst_account',
  'sgst_account',
  'igst_account',
  'rate_difference_source',
] as const satisfies readonly (keyof StoredLine)[];

/**
 * Added, added_tax and deducted don't go out themselves but as one figure without tax: 1180 added
 * with 180 of tax in it and 100 deducted leave 900, which is then converted to rupees.
 */
function shownLine(
  line: PlacedLine,
  type: string,
): Omit<SavedInvoiceLine, 'goods_allocations' | 'stock_locations'> {
  const { invoice: _, added, added_tax, deducted, charged_gross, ...kept } = line;
  // As with the totals, these converted amounts replace the raw ones of the same name only because
  // they are spread after kept.
  const amounts = Object.fromEntries(AMOUNTS.map(name => [name, rupees(line[name])]));
  const references = Object.fromEntries(REFERENCES.map(name => [name, line[name] ?? '']));
  return {
    ...kept,
    ...(amounts as Record<(typeof AMOUNTS)[number], number>),
    gross_amount: rupees(charged_gross),
    ...(references as Record<(typeof REFERENCES)[number], string>),
    category: line.category_id ?? '',
    quantity: units(line.quantity),
    cases: units(line.cases),
    discounts: JSON.parse(line.discounts),
    allocated_charge_amount: rupees(added - added_tax - deducted),
    allocated_unit_cost: unitCost(line, type),
  };
}

/** What a unit was sold for with GST, or what it cost without; notes have no units of their own. */
function unitCost(line: StoredLine, type: string): number {
  // A line with a typed amount may hold a quantity too, yet it gets no unit cost. Asking for more
  // than zero units also keeps the division below from dividing by zero.
  const hasUnits = line.line_type === 'ITEM' && line.calculation_mode !== 'amount' && line.quantity > 0;
  if (!hasUnits || !BILLS.has(type)) return 0;
  return unitPrice(PURCHASES.has(type) ? lineCost(line).cost_exclusive : line.net_amount, line.quantity);
}

/**
 * Only ADD and LESS lines arrive here, so whatever isn't LESS is ADD. The amount keeps its stored
 * sign; the line type tells which way it counts.
 */
function shownCharge(line: PlacedLine): SavedCharge {
  return {
    id: line.id,
    item_id: line.product_id ?? '',
    position: line.position,
    line_type: line.line_type === 'LESS' ? 'LESS' : 'ADD',
    sku: line.sku,
    name: line.name,
    amount: rupees(line.net_amount),
    cost_allocation_kind: line.cost_allocation_kind,
    cost_allocation_basis: line.cost_allocation_basis,
    cost_allocation_precision: line.cost_allocation_precision,
  };
}

/**
 * A line that took no goods has no entry in the map, and readInvoice gives it an empty list.
 */
function goodsByLine(database: BooksDatabase, invoice: string): Map<string, GoodsAllocation[]> {
  const found = rows<GoodsAllocation & { line: string }>(
    database,
    `SELECT taken.invoice_item AS line, taken.movement AS movement_id, taken.quantity,
       ${TAKEN_GOODS_NUMBER} AS reference, goods.movement_date
     FROM invoice_items line JOIN invoice_goods_allocations taken ON taken.invoice_item = line.id
     JOIN inventory_movements goods ON goods.id = taken.movement
     WHERE line.invoice = ? ORDER BY taken.id`,
    invoice,
  );
  return byLine(found);
}

/** Goods that all came before their bill lie where they were put then. */
function godownsByLine(database: BooksDatabase, invoice: string): Map<string, StockLocation[]> {
  // The first half finds stock that the line itself placed. The second follows taken goods to
  // where their movement put them, but only if they make up the whole line: a line of 10 that took
  // 6 and 4 is listed, one that took only 6 gets nothing from this half. If a movement put 10 in
  // one godown and the line took 6 of them, 6 are shown.
  const found = rows<StockLocation & { line: string }>(
    database,
    `SELECT line, location, quantity FROM (
       SELECT line.id AS line, placed.location, placed.quantity, placed.id AS place
       FROM invoice_items line
       JOIN inventory_stock_allocations placed ON placed.source_id = line.id AND placed.source_type = 'invoice_item'
       WHERE line.invoice = @invoice
       UNION ALL
       SELECT line.id, placed.location, min(sum(placed.quantity), taken.quantity), min(placed.id)
       FROM invoice_items line
       JOIN invoice_goods_allocations taken ON taken.invoice_item = line.id
       JOIN inventory_stock_allocations placed
         ON placed.source_id = taken.movement AND placed.source_type = 'inventory_movement'
       WHERE line.invoice = @invoice
         AND line.quantity = (SELECT total(quantity) FROM invoice_goods_allocations WHERE invoice_item = line.id)
       GROUP BY taken.id, placed.location)
     WHERE location IS NOT NULL ORDER BY place`,
    { invoice },
  );
  return byLine(found);
}

/**
 * A list keeps the order of its rows, so the ORDER BY of both queries carries through to the
 * lines. The parameter hides the imported rows function inside this one.
 */
function byLine<T extends { quantity: number }>(rows: (T & { line: string })[]) {
  const lists = new Map<string, Omit<T & { line: string }, 'line'>[]>();
  for (const { line, ...row } of rows) {
    const shown = { ...row, quantity: units(row.quantity) };
    const known = lists.get(line);
    if (known) known.push(shown);
    else lists.set(line, [shown]);
  }
  return lists;
}
