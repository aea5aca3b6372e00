// What is kept beside the records, so that a question about a few of them doesn't read them all. Triggers write it in
// the same step as the records, whoever changes these: a merge of accounts as well as a bill. These tables refer to no
// others, or a merge would change them once by itself and once through the records.

export const keptTables = `
-- The sums of the ledger by account and month, as in 2025-04.
CREATE TABLE ledger_months (
  account TEXT NOT NULL,
  month TEXT NOT NULL,
  debit INTEGER NOT NULL,
  credit INTEGER NOT NULL,
  PRIMARY KEY (account, month)
) STRICT, WITHOUT ROWID;

-- The same by day, for the months of which a period holds a part: read for all accounts at once.
CREATE TABLE ledger_days (
  date TEXT NOT NULL,
  account TEXT NOT NULL,
  debit INTEGER NOT NULL,
  credit INTEGER NOT NULL,
  PRIMARY KEY (date, account)
) STRICT, WITHOUT ROWID;

-- How many documents have a number of the series.
CREATE TABLE series_documents (
  series TEXT PRIMARY KEY,
  documents INTEGER NOT NULL
) STRICT, WITHOUT ROWID;

-- The bill lines of each item in the order of their bills, with what stock is valued by.
CREATE TABLE item_lines (
  item TEXT NOT NULL,
  invoice_type TEXT NOT NULL,
  date TEXT NOT NULL,
  entry INTEGER NOT NULL,
  position INTEGER NOT NULL,
  line TEXT NOT NULL,
  -- A unit with GST; 0 where no goods moved.
  price REAL NOT NULL,
  -- What the line came to, in paise: with GST, after discounts, and with a purchase's share of its bill's charges.
  value INTEGER NOT NULL,
  PRIMARY KEY (item, invoice_type, date, entry, position, line)
) STRICT, WITHOUT ROWID;
`;

/**
 * Both tables hold the same sums and differ only in their time column, so one template serves for
 * both. `row` is `new` or `old` within a trigger: a posting of 2025-04-17 counts for the month
 * 2025-04 and for the day 2025-04-17.
 */
const LEDGER_SUMS = [
  { table: 'ledger_months', time: 'month', timeOf: (row: string) => `substr(${row}.date, 1, 7)` },
  { table: 'ledger_days', time: 'date', timeOf: (row: string) => `${row}.date` },
];
/**
 * The first posting of an account in a month or day inserts a row. A later one meets the primary
 * key and is added to it instead, `excluded` being the row that was to be inserted: 500 kept and
 * 200 new make 700.
 */
const addPosting = LEDGER_SUMS.map(
  ({ table, time, timeOf }) => `
  INSERT INTO ${table} (account, ${time}, debit, credit) VALUES (new.account, ${timeOf('new')}, new.debit, new.credit)
    ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit;`,
).join('');
/**
 * The exact reverse of addPosting. A row whose debit and credit both come down to zero is deleted;
 * since amounts are never negative, that happens only when no posting with an amount is left for
 * that account and time.
 */
const takePosting = LEDGER_SUMS.map(
  ({ table, time, timeOf }) => `
  UPDATE ${table} SET debit = debit - old.debit, credit = credit - old.credit
    WHERE account = old.account AND ${time} = ${timeOf('old')};
  DELETE FROM ${table} WHERE account = old.account AND ${time} = ${timeOf('old')} AND debit = 0 AND credit = 0;`,
).join('');

/** A document keeps its series for good. */
const countDocument = (series: string, difference: string) => `
  INSERT INTO series_documents (series, documents) VALUES (${series}, ${difference})
    ON CONFLICT DO UPDATE SET documents = documents + excluded.documents;`;

/**
 * Ends in an open WHERE so that addLine can narrow it to one line. The columns are matched to
 * LINE_COLUMNS by position alone, so both must change together. The value is the net amount plus
 * added less deducted charges: 10,000, 500 and 200 paise give 10,300. A line without quantity is
 * kept with price and value 0, while charges, lines without an item and those calculated by
 * `amount` are left out.
 */
const LINES_OF_ITEMS = `
  SELECT line.product_id, bill.invoice_type, bill.date, bill.entry, line.position, line.id,
    iif(line.quantity > 0, line.included_unit_price, 0),
    iif(line.quantity = 0, 0, line.net_amount + line.added - line.deducted)
  FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
  WHERE line.line_type = 'ITEM' AND line.product_id IS NOT NULL AND line.calculation_mode <> 'amount'`;
const LINE_COLUMNS = '(item, invoice_type, date, entry, position, line, price, value)';
const addLine = `
  INSERT INTO item_lines ${LINE_COLUMNS} ${LINES_OF_ITEMS} AND line.id = new.id;`;
/**
 * Finds the kept row by its full primary key, taking type, date and entry from the bill. So the
 * bill must still be there, with the date the line is kept under, when its line is deleted;
 * without the bill the subquery gives nulls and no row matches.
 */
const takeLine = `
  DELETE FROM item_lines WHERE (item, invoice_type, date, entry, position, line) = (
    SELECT old.product_id, invoice_type, date, entry, old.position, old.id FROM invoice_master WHERE id = old.invoice);`;
/** What a line is kept by. */
const KEPT_OF_LINE = [
  'product_id',
  'line_type',
  'calculation_mode',
  'position',
  'quantity',
  'included_unit_price',
  'net_amount',
  'added',
  'deducted',
];
/**
 * Gives a row value that line_changed compares with IS NOT. That treats two nulls as equal and a
 * null as different from a value, so giving an item to a line that had none is noticed; with <>
 * the comparison would be null and the trigger wouldn't run.
 */
const keptOfLine = (row: string) => `(${KEPT_OF_LINE.map(column => `${row}.${column}`).join(', ')})`;

/** The goods of its stock entry tell which item a placement is about, when it was, and whether they came or went. */
const placeGoods = (placements: string) => `
  UPDATE inventory_stock_allocations SET (item, date, moved, way) = (
    SELECT max(move.item), coalesce(max(move.date), ''),
      inventory_stock_allocations.quantity * coalesce(sign(sum(move.quantity)), 0),
      coalesce(sum(move.entry * sign(move.quantity)) FILTER (WHERE move.source_type = 'invoice_item'), 0)
    FROM stock_moves move WHERE move.source_id = inventory_stock_allocations.source_id
      AND move.source_type = inventory_stock_allocations.source_type)
  WHERE ${placements};`;
/**
 * Picks the placements of the source whose goods moved, so it doesn't matter whether goods or
 * placement are written first: the later of the two fills in the placement. A placement of 5 whose
 * goods sum to -12 gets moved = -5. When no goods are left, the aggregates still return one row,
 * which sets the item to null, the date to empty, and moved and way to 0.
 */
const ofMove = (row: string) => `source_id = ${row}.source_id AND source_type = ${row}.source_type`;

/**
 * A changed posting needs two triggers because either side may be a row of 0 and 0, which isn't
 * kept: going from 0 to a debit of 500 only adds. The order in which the two run doesn't alter the
 * sums. Vouchers without a series are counted under an empty one. The date is part of the key of
 * item_lines, so bill_dated moves a bill's lines to the new date, or takeLine would miss them
 * later. Updating a placement's item, date, moved and way doesn't set off goods_replaced, which
 * watches other columns.
 */
export const keptTriggers = `
CREATE TRIGGER posting_added AFTER INSERT ON ledger WHEN new.debit <> new.credit
BEGIN ${addPosting}
END;
CREATE TRIGGER posting_taken AFTER DELETE ON ledger WHEN old.debit <> old.credit
BEGIN ${takePosting}
END;
CREATE TRIGGER posting_changed_from AFTER UPDATE OF account, date, debit, credit ON ledger WHEN old.debit <> old.credit
BEGIN ${takePosting}
END;
CREATE TRIGGER posting_changed_to AFTER UPDATE OF account, date, debit, credit ON ledger WHEN new.debit <> new.credit
BEGIN ${addPosting}
END;

CREATE TRIGGER bill_added AFTER INSERT ON invoice_master
BEGIN ${countDocument('new.document_series', '1')}
END;
CREATE TRIGGER bill_taken AFTER DELETE ON invoice_master
BEGIN ${countDocument('old.document_series', '-1')}
END;
-- The posting of a bill carries the bill's number, which is counted already.
CREATE TRIGGER voucher_added AFTER INSERT ON journal_master WHEN new.invoice IS NULL
BEGIN ${countDocument("coalesce(new.document_series, '')", '1')}
END;
CREATE TRIGGER voucher_taken AFTER DELETE ON journal_master WHEN old.invoice IS NULL
BEGIN ${countDocument("coalesce(old.document_series, '')", '-1')}
END;

CREATE TRIGGER line_added AFTER INSERT ON invoice_items
BEGIN ${addLine}
END;
CREATE TRIGGER line_taken AFTER DELETE ON invoice_items
BEGIN ${takeLine}
END;
CREATE TRIGGER line_changed AFTER UPDATE OF ${KEPT_OF_LINE.join(', ')} ON invoice_items
WHEN ${keptOfLine('old')} IS NOT ${keptOfLine('new')}
BEGIN ${takeLine}${addLine}
END;
CREATE TRIGGER bill_dated AFTER UPDATE OF date ON invoice_master WHEN old.date <> new.date
BEGIN
  UPDATE item_lines SET date = new.date WHERE (item, invoice_type, date, entry, position, line) IN (
    SELECT product_id, old.invoice_type, old.date, old.entry, position, id FROM invoice_items WHERE invoice = old.id);
END;

CREATE TRIGGER goods_moved AFTER INSERT ON stock_moves
BEGIN ${placeGoods(ofMove('new'))}
END;
CREATE TRIGGER goods_unmoved AFTER DELETE ON stock_moves
BEGIN ${placeGoods(ofMove('old'))}
END;
CREATE TRIGGER goods_placed AFTER INSERT ON inventory_stock_allocations
BEGIN ${placeGoods('id = new.id')}
END;
CREATE TRIGGER goods_replaced AFTER UPDATE OF source_type, source_id, quantity ON inventory_stock_allocations
BEGIN ${placeGoods('id = new.id')}
END;
`;
