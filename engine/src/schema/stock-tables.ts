/*
 * Defines the tables for goods as one string of CREATE statements, with column helpers spliced in
 * for repeated types and checks. A group holds what its packings share, a stock row of type ITEM
 * belongs to a group, and batches hang under a stock row. Opening lots, movements and adjustments
 * are the entries that people make, while stock_moves is the journal over which stock is summed.
 * Journal and allocations both point back to an entry by source_type and source_id, so whoever
 * changes an entry has to keep those rows in step with it.
 */
import { day, given, milli, oneOf, text, to, whole } from './columns';

/**
 * The kinds a row of stock_moves may have, spliced into that column's check, so a new kind needs a
 * place here before it can be written. 'opening' is also spelled out in the table's last CHECK,
 * which ties it to an empty date: an opening row with a day, or a sale without one, is refused.
 * The index by item compares kinds as text, so the order of this list gives no order to the moves
 * of a day.
 */
export const STOCK_KINDS = [
  'opening',
  'purchases',
  'sales_returns',
  'sales',
  'purchase_returns',
  'leakage',
] as const;

/**
 * Shared by stock_moves and inventory_stock_allocations, because the two are matched on the pair
 * of source_type and source_id. The id alone does not tell which table it belongs to, and
 * source_id is plain text without a reference, so deleting an entry does not clear its rows in
 * either table. The code that deletes must do it, as removeAdjustment does for 'adjustment'.
 */
const GOODS_SOURCES = ['opening_balance', 'invoice_item', 'inventory_movement', 'adjustment'] as const;

/**
 * Quantities in the journal are signed integers in thousandths, so 3 pieces lost are -3000 and
 * sums stay exact. Batches without a number use empty strings and not NULL, since UNIQUE takes
 * NULLs as different from each other: a second row with an empty number and empty dates for the
 * same item is refused. A stock row has a group exactly when it is an ITEM, so queries that join
 * stock_groups leave out the charges. The index on batch and quantity lets the stock of a batch be
 * summed from the index alone.
 */
export const stockTables = `
CREATE TABLE item_companies (
  id TEXT PRIMARY KEY,
  name ${text}
) STRICT;

CREATE TABLE technical_names (
  id TEXT PRIMARY KEY,
  name ${text},
  ingredients TEXT NOT NULL DEFAULT '[]'
) STRICT;

CREATE TABLE packings (
  id TEXT PRIMARY KEY,
  label ${text},
  quantity ${given},
  unit ${oneOf('unit', ['ml', 'l', 'g', 'kg', 'nos'])}
) STRICT;

CREATE TABLE stock_groups (
  id TEXT PRIMARY KEY,
  sku ${text},
  name ${text},
  hsn ${text},
  gst_rate ${given},
  category ${to('item_categories')},
  company ${to('item_companies')},
  technical_name ${to('technical_names')},
  manufacturer_name ${text},
  manufacturer_short_name ${text},
  cib_registration_number ${text},
  cib_registration_date ${text}
) STRICT;

-- Items and bill charges. An item's name, company, rate and factor are those of its group and packing.
CREATE TABLE stock (
  id TEXT PRIMARY KEY,
  entry_type ${oneOf('entry_type', ['ITEM', 'ADD', 'ADDG', 'LESS'])},
  "group" ${to('stock_groups')},
  packing ${to('packings')},
  sku ${text},
  pieces_per_case ${given},
  register_page ${text},
  register_sequence ${whole},
  price ${given},
  purchase_price ${given},
  sale_price ${given},
  alternate_sale_price REAL,
  mrp ${given},
  name ${text},
  gst_rate ${given},
  hsn ${text},
  posting_account ${to('accounts_master')},
  -- What the goods that count at the item's prices were bought at, once its rate is another one.
  opening_gst_rate REAL,
  CHECK ((entry_type = 'ITEM') = ("group" IS NOT NULL))
) STRICT;
CREATE INDEX stock_by_group ON stock ("group");

CREATE TABLE stock_batches (
  id TEXT PRIMARY KEY,
  item ${to('stock')} NOT NULL,
  -- Stock without a batch is the item's batch with an empty number, and has no dates.
  number ${text},
  manufacturing_date ${text},
  expiry_date ${text},
  UNIQUE (item, number, manufacturing_date, expiry_date),
  CHECK (number <> '' OR (manufacturing_date = '' AND expiry_date = ''))
) STRICT;

-- The journal of goods: every stock figure is a query over it. Written by move-stock alone.
CREATE TABLE stock_moves (
  n INTEGER PRIMARY KEY,
  entry INTEGER NOT NULL,
  item ${to('stock')} NOT NULL,
  batch ${to('stock_batches')} NOT NULL,
  -- Empty for opening stock, so that it sorts before every day.
  date TEXT NOT NULL,
  kind ${oneOf('kind', STOCK_KINDS)},
  -- In thousandths, above zero for what comes in.
  quantity INTEGER NOT NULL CHECK (quantity <> 0),
  source_type ${oneOf('source_type', GOODS_SOURCES)},
  source_id TEXT NOT NULL,
  invoice ${to('invoice_master')},
  party_account ${to('accounts_master')},
  trade_channel ${text},
  -- What a receipt cost in paise, before and with tax; unknown when there is none.
  cost_exclusive INTEGER,
  cost_inclusive INTEGER,
  CHECK ((kind = 'opening') = (date = ''))
) STRICT;
CREATE INDEX stock_moves_by_item ON stock_moves (item, date, kind, quantity, batch, entry);
CREATE INDEX stock_moves_by_batch ON stock_moves (batch, quantity);
CREATE INDEX stock_moves_by_source ON stock_moves (source_id, source_type);
CREATE INDEX stock_moves_by_date ON stock_moves (date);
CREATE INDEX stock_moves_by_invoice ON stock_moves (invoice) WHERE invoice IS NOT NULL;

CREATE TABLE inventory_opening_lots (
  id TEXT PRIMARY KEY,
  item ${to('stock')} NOT NULL,
  batch ${to('stock_batches')} NOT NULL,
  quantity ${milli},
  -- None: the item's price. 0: goods that an earlier year got for free, or without a bill, which will say their cost.
  cost_exclusive INTEGER,
  cost_inclusive INTEGER
) STRICT;
CREATE INDEX opening_lots_by_item ON inventory_opening_lots (item);
CREATE INDEX opening_lots_by_batch ON inventory_opening_lots (batch, quantity);

-- Goods that came or went before their bill.
CREATE TABLE inventory_movements (
  entry INTEGER PRIMARY KEY,
  id TEXT NOT NULL UNIQUE,
  product ${to('stock')} NOT NULL,
  stock_batch ${to('stock_batches')} NOT NULL,
  party_account ${to('accounts_master')},
  party_name ${text},
  movement_type ${oneOf('movement_type', ['receipt', 'delivery'])},
  business_purpose ${text},
  movement_date ${day('movement_date')},
  quantity_change INTEGER NOT NULL,
  case_quantity ${milli},
  pieces_per_case ${given},
  conversion_basis ${text},
  quantity_conversion_factor ${given},
  converted_unit ${text},
  conversion_precision ${whole},
  reference ${text},
  document_reference ${text},
  narration ${text},
  unit_cost ${given},
  quoted_unit_price ${given},
  price_tax_basis ${text},
  CHECK ((movement_type = 'receipt') = (quantity_change > 0))
) STRICT;
CREATE INDEX movements_by_date ON inventory_movements (movement_date);

CREATE TABLE stock_adjustments (
  entry INTEGER PRIMARY KEY,
  id TEXT NOT NULL UNIQUE,
  product ${to('stock')} NOT NULL,
  stock_batch ${to('stock_batches')} NOT NULL,
  adjustment_date ${day('adjustment_date')},
  quantity_change INTEGER NOT NULL CHECK (quantity_change <> 0),
  reason ${text},
  narration ${text}
) STRICT;
CREATE INDEX adjustments_by_date ON stock_adjustments (adjustment_date);

CREATE TABLE godowns (
  id TEXT PRIMARY KEY,
  code ${text},
  name ${text}
) STRICT;

-- Where the goods of a stock entry lie: the moves with the same source tell the direction.
CREATE TABLE inventory_stock_allocations (
  id TEXT PRIMARY KEY,
  source_type ${oneOf('source_type', GOODS_SOURCES)},
  source_id TEXT NOT NULL,
  location ${to('godowns')},
  trade_channel ${text},
  quantity INTEGER NOT NULL CHECK (quantity > 0),
  -- Kept by triggers: the item and day of the entry, the quantity and the bill's number in the order of all documents,
  -- both below zero where goods went.
  item ${to('stock')},
  date ${text},
  moved ${milli},
  way ${whole}
) STRICT;
CREATE INDEX allocations_by_source ON inventory_stock_allocations (source_id, source_type);
-- Holds all that the stock of the godowns needs, in its order.
CREATE INDEX allocations_by_item ON inventory_stock_allocations (item, location, date, moved, way)
  WHERE location IS NOT NULL;

CREATE TABLE inventory_stock_transfers (
  id TEXT PRIMARY KEY,
  product ${to('stock')} NOT NULL,
  transfer_date ${day('transfer_date')},
  quantity INTEGER NOT NULL CHECK (quantity > 0),
  from_location ${to('godowns')},
  to_location ${to('godowns')},
  from_channel ${text},
  to_channel ${text},
  reference ${text},
  narration ${text}
) STRICT;
CREATE INDEX transfers_by_date ON inventory_stock_transfers (transfer_date);
`;
