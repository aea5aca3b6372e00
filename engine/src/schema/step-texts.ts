// What the steps once wrote, word for word: books that are lifted go through every schema as it was. The tables of
// today may change without a look at this file.

/** The sums beside the records, with what fills them for the first time. */
export const KEPT_SUMS = `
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
  -- With GST, in paise: goods that were bought or sold at this price, others at what their note came to.
  value INTEGER NOT NULL,
  PRIMARY KEY (item, invoice_type, date, entry, position, line)
) STRICT, WITHOUT ROWID;

INSERT INTO ledger_months (account, month, debit, credit)
  SELECT account, substr(ledger.date, 1, 7), sum(debit), sum(credit) FROM ledger WHERE debit <> credit GROUP BY 1, 2;
INSERT INTO ledger_days (account, date, debit, credit)
  SELECT account, ledger.date, sum(debit), sum(credit) FROM ledger WHERE debit <> credit GROUP BY 1, 2;
INSERT INTO series_documents (series, documents)
  SELECT series, count(*) FROM (
    SELECT document_series AS series FROM invoice_master
    UNION ALL SELECT coalesce(document_series, '') FROM journal_master WHERE invoice IS NULL)
  GROUP BY series;
INSERT INTO item_lines (item, invoice_type, date, entry, position, line, price, value)
  SELECT line.product_id, bill.invoice_type, bill.date, bill.entry, line.position, line.id,
    iif(line.quantity > 0, line.included_unit_price, 0),
    CASE WHEN line.quantity = 0 THEN 0
      WHEN bill.invoice_type IN ('SIN', 'PIN')
        THEN CAST(round(line.quantity * line.included_unit_price / 10) AS INTEGER)
      ELSE line.net_amount END
  FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
  WHERE line.line_type = 'ITEM' AND line.product_id IS NOT NULL AND line.calculation_mode <> 'amount' ORDER BY 1, 2, 3, 4, 5, 6;

  UPDATE inventory_stock_allocations SET (item, date, moved, way) = (
    SELECT max(move.item), coalesce(max(move.date), ''),
      inventory_stock_allocations.quantity * coalesce(sign(sum(move.quantity)), 0),
      coalesce(sum(move.entry * sign(move.quantity)) FILTER (WHERE move.source_type = 'invoice_item'), 0)
    FROM stock_moves move WHERE move.source_id = inventory_stock_allocations.source_id
      AND move.source_type = inventory_stock_allocations.source_type)
  WHERE TRUE;

CREATE TRIGGER posting_added AFTER INSERT ON ledger WHEN new.debit <> new.credit
BEGIN
  INSERT INTO ledger_months (account, month, debit, credit) VALUES (new.account, substr(new.date, 1, 7), new.debit, new.credit)
    ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit;
  INSERT INTO ledger_days (account, date, debit, credit) VALUES (new.account, new.date, new.debit, new.credit)
    ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit;
END;
CREATE TRIGGER posting_taken AFTER DELETE ON ledger WHEN old.debit <> old.credit
BEGIN
  UPDATE ledger_months SET debit = debit - old.debit, credit = credit - old.credit
    WHERE account = old.account AND month = substr(old.date, 1, 7);
  DELETE FROM ledger_months WHERE account = old.account AND month = substr(old.date, 1, 7) AND debit = 0 AND credit = 0;
  UPDATE ledger_days SET debit = debit - old.debit, credit = credit - old.credit
    WHERE account = old.account AND date = old.date;
  DELETE FROM ledger_days WHERE account = old.account AND date = old.date AND debit = 0 AND credit = 0;
END;
CREATE TRIGGER posting_changed_from AFTER UPDATE OF account, date, debit, credit ON ledger WHEN old.debit <> old.credit
BEGIN
  UPDATE ledger_months SET debit = debit - old.debit, credit = credit - old.credit
    WHERE account = old.account AND month = substr(old.date, 1, 7);
  DELETE FROM ledger_months WHERE account = old.account AND month = substr(old.date, 1, 7) AND debit = 0 AND credit = 0;
  UPDATE ledger_days SET debit = debit - old.debit, credit = credit - old.credit
    WHERE account = old.account AND date = old.date;
  DELETE FROM ledger_days WHERE account = old.account AND date = old.date AND debit = 0 AND credit = 0;
END;
CREATE TRIGGER posting_changed_to AFTER UPDATE OF account, date, debit, credit ON ledger WHEN new.debit <> new.credit
BEGIN
  INSERT INTO ledger_months (account, month, debit, credit) VALUES (new.account, substr(new.date, 1, 7), new.debit, new.credit)
    ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit;
  INSERT INTO ledger_days (account, date, debit, credit) VALUES (new.account, new.date, new.debit, new.credit)
    ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit;
END;

CREATE TRIGGER bill_added AFTER INSERT ON invoice_master
BEGIN
  INSERT INTO series_documents (series, documents) VALUES (new.document_series, 1)
    ON CONFLICT DO UPDATE SET documents = documents + excluded.documents;
END;
CREATE TRIGGER bill_taken AFTER DELETE ON invoice_master
BEGIN
  INSERT INTO series_documents (series, documents) VALUES (old.document_series, -1)
    ON CONFLICT DO UPDATE SET documents = documents + excluded.documents;
END;
-- The posting of a bill carries the bill's number, which is counted already.
CREATE TRIGGER voucher_added AFTER INSERT ON journal_master WHEN new.invoice IS NULL
BEGIN
  INSERT INTO series_documents (series, documents) VALUES (coalesce(new.document_series, ''), 1)
    ON CONFLICT DO UPDATE SET documents = documents + excluded.documents;
END;
CREATE TRIGGER voucher_taken AFTER DELETE ON journal_master WHEN old.invoice IS NULL
BEGIN
  INSERT INTO series_documents (series, documents) VALUES (coalesce(old.document_series, ''), -1)
    ON CONFLICT DO UPDATE SET documents = documents + excluded.documents;
END;

CREATE TRIGGER line_added AFTER INSERT ON invoice_items
BEGIN
  INSERT INTO item_lines (item, invoice_type, date, entry, position, line, price, value)
  SELECT line.product_id, bill.invoice_type, bill.date, bill.entry, line.position, line.id,
    iif(line.quantity > 0, line.included_unit_price, 0),
    CASE WHEN line.quantity = 0 THEN 0
      WHEN bill.invoice_type IN ('SIN', 'PIN')
        THEN CAST(round(line.quantity * line.included_unit_price / 10) AS INTEGER)
      ELSE line.net_amount END
  FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
  WHERE line.line_type = 'ITEM' AND line.product_id IS NOT NULL AND line.calculation_mode <> 'amount' AND line.id = new.id;
END;
CREATE TRIGGER line_taken AFTER DELETE ON invoice_items
BEGIN
  DELETE FROM item_lines WHERE (item, invoice_type, date, entry, position, line) = (
    SELECT old.product_id, invoice_type, date, entry, old.position, old.id FROM invoice_master WHERE id = old.invoice);
END;
CREATE TRIGGER line_changed AFTER UPDATE OF product_id, line_type, calculation_mode, position, quantity, included_unit_price, net_amount ON invoice_items
WHEN (old.product_id, old.line_type, old.calculation_mode, old.position, old.quantity, old.included_unit_price, old.net_amount) IS NOT (new.product_id, new.line_type, new.calculation_mode, new.position, new.quantity, new.included_unit_price, new.net_amount)
BEGIN
  DELETE FROM item_lines WHERE (item, invoice_type, date, entry, position, line) = (
    SELECT old.product_id, invoice_type, date, entry, old.position, old.id FROM invoice_master WHERE id = old.invoice);
  INSERT INTO item_lines (item, invoice_type, date, entry, position, line, price, value)
  SELECT line.product_id, bill.invoice_type, bill.date, bill.entry, line.position, line.id,
    iif(line.quantity > 0, line.included_unit_price, 0),
    CASE WHEN line.quantity = 0 THEN 0
      WHEN bill.invoice_type IN ('SIN', 'PIN')
        THEN CAST(round(line.quantity * line.included_unit_price / 10) AS INTEGER)
      ELSE line.net_amount END
  FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
  WHERE line.line_type = 'ITEM' AND line.product_id IS NOT NULL AND line.calculation_mode <> 'amount' AND line.id = new.id;
END;
CREATE TRIGGER bill_dated AFTER UPDATE OF date ON invoice_master WHEN old.date <> new.date
BEGIN
  UPDATE item_lines SET date = new.date WHERE (item, invoice_type, date, entry, position, line) IN (
    SELECT product_id, old.invoice_type, old.date, old.entry, position, id FROM invoice_items WHERE invoice = old.id);
END;

CREATE TRIGGER goods_moved AFTER INSERT ON stock_moves
BEGIN
  UPDATE inventory_stock_allocations SET (item, date, moved, way) = (
    SELECT max(move.item), coalesce(max(move.date), ''),
      inventory_stock_allocations.quantity * coalesce(sign(sum(move.quantity)), 0),
      coalesce(sum(move.entry * sign(move.quantity)) FILTER (WHERE move.source_type = 'invoice_item'), 0)
    FROM stock_moves move WHERE move.source_id = inventory_stock_allocations.source_id
      AND move.source_type = inventory_stock_allocations.source_type)
  WHERE source_id = new.source_id AND source_type = new.source_type;
END;
CREATE TRIGGER goods_unmoved AFTER DELETE ON stock_moves
BEGIN
  UPDATE inventory_stock_allocations SET (item, date, moved, way) = (
    SELECT max(move.item), coalesce(max(move.date), ''),
      inventory_stock_allocations.quantity * coalesce(sign(sum(move.quantity)), 0),
      coalesce(sum(move.entry * sign(move.quantity)) FILTER (WHERE move.source_type = 'invoice_item'), 0)
    FROM stock_moves move WHERE move.source_id = inventory_stock_allocations.source_id
      AND move.source_type = inventory_stock_allocations.source_type)
  WHERE source_id = old.source_id AND source_type = old.source_type;
END;
CREATE TRIGGER goods_placed AFTER INSERT ON inventory_stock_allocations
BEGIN
  UPDATE inventory_stock_allocations SET (item, date, moved, way) = (
    SELECT max(move.item), coalesce(max(move.date), ''),
      inventory_stock_allocations.quantity * coalesce(sign(sum(move.quantity)), 0),
      coalesce(sum(move.entry * sign(move.quantity)) FILTER (WHERE move.source_type = 'invoice_item'), 0)
    FROM stock_moves move WHERE move.source_id = inventory_stock_allocations.source_id
      AND move.source_type = inventory_stock_allocations.source_type)
  WHERE id = new.id;
END;
CREATE TRIGGER goods_replaced AFTER UPDATE OF source_type, source_id, quantity ON inventory_stock_allocations
BEGIN
  UPDATE inventory_stock_allocations SET (item, date, moved, way) = (
    SELECT max(move.item), coalesce(max(move.date), ''),
      inventory_stock_allocations.quantity * coalesce(sign(sum(move.quantity)), 0),
      coalesce(sum(move.entry * sign(move.quantity)) FILTER (WHERE move.source_type = 'invoice_item'), 0)
    FROM stock_moves move WHERE move.source_id = inventory_stock_allocations.source_id
      AND move.source_type = inventory_stock_allocations.source_type)
  WHERE id = new.id;
END;
`;

/** What came over from last year. */
export const CARRIED_RECORDS = `
-- What the year before closed with when it last came over, by what its own books know it by. The records here that got
-- it are others after a merge, and none once they are deleted.
CREATE TABLE carried_records (
  n INTEGER PRIMARY KEY,
  kind TEXT NOT NULL DEFAULT '',
  record TEXT NOT NULL DEFAULT '',
  closed TEXT NOT NULL,
  account TEXT REFERENCES accounts_master (id) ON DELETE SET NULL,
  item TEXT REFERENCES stock (id) ON DELETE SET NULL,
  batch TEXT REFERENCES stock_batches (id) ON DELETE SET NULL,
  UNIQUE (kind, record)
) STRICT;
CREATE INDEX carried_by_account ON carried_records (account, kind) WHERE account IS NOT NULL;
CREATE INDEX carried_by_item ON carried_records (item) WHERE item IS NOT NULL;
CREATE INDEX carried_by_batch ON carried_records (batch) WHERE batch IS NOT NULL;
`;

/** Last year's bill lines that the new year still settles. */
export const EARLIER_LINES = `
-- Bill lines of last year's books: a price that this year agreed for them, and the note line that credits the difference.
CREATE TABLE earlier_lines (
  id TEXT PRIMARY KEY,
  agreed_unit_price REAL,
  credited_by TEXT REFERENCES invoice_items (id) ON DELETE SET NULL UNIQUE
) STRICT;
`;

/**
 * Takes the charges on accounts of the balance sheet, such as tax that was collected at source, out of what goods cost.
 * What the journal of goods says of that cost is written anew with the next save of the bill.
 */
export const CHARGES_THAT_COST = `
CREATE TEMP TABLE charged_bills AS
  SELECT invoice, total(net_amount) FILTER (WHERE is_cost AND line_type <> 'LESS') AS added,
    total(iif(cgst_account IS NULL, 0, cgst_amount) + iif(sgst_account IS NULL, 0, sgst_amount)
      + iif(igst_account IS NULL, 0, igst_amount)) FILTER (WHERE is_cost AND line_type <> 'LESS') AS added_tax,
    total(abs(net_amount)) FILTER (WHERE is_cost AND line_type = 'LESS') AS deducted
  FROM (
    SELECT charge.*, coalesce(iif(financial_statement IN ('trading', 'profit_loss', 'balance_sheet'),
      financial_statement, statement), '') <> 'balance_sheet' AS is_cost
    FROM invoice_items charge JOIN invoice_master bill ON bill.id = charge.invoice
    LEFT JOIN accounts_master posted ON posted.id = charge.account LEFT JOIN account_types type ON type.id = account_type
    WHERE charge.line_type <> 'ITEM' AND invoice_type IN ('PIN', 'PR'))
  GROUP BY invoice HAVING min(is_cost) = 0;

-- Shared by the value of the goods; the last line of any value has what is left by rounding.
WITH goods AS (
  SELECT line.id, line.invoice, taxable_amount AS worth, charged.added, charged.added_tax, charged.deducted,
    sum(taxable_amount) OVER bill AS whole,
    line.position = max(iif(taxable_amount <> 0, line.position, 0)) OVER bill AS is_last
  FROM charged_bills charged JOIN invoice_items line ON line.invoice = charged.invoice
  WHERE line.line_type = 'ITEM' WINDOW bill AS (PARTITION BY line.invoice)
), shares AS (
  SELECT *, iif(is_last, 0, round(added * worth / whole)) AS part,
    iif(is_last, 0, round(added_tax * worth / whole)) AS part_tax,
    iif(is_last, 0, round(deducted * worth / whole)) AS part_deducted
  FROM goods WHERE whole <> 0
), parts AS (
  SELECT id, iif(is_last, added - sum(part) OVER bill, part) AS part,
    iif(is_last, added_tax - sum(part_tax) OVER bill, part_tax) AS part_tax,
    iif(is_last, deducted - sum(part_deducted) OVER bill, part_deducted) AS part_deducted
  FROM shares WINDOW bill AS (PARTITION BY invoice)
)
UPDATE invoice_items SET added = CAST(part AS INTEGER), added_tax = CAST(part_tax AS INTEGER),
  deducted = CAST(part_deducted AS INTEGER)
FROM parts WHERE parts.id = invoice_items.id;

UPDATE stock_moves SET cost_exclusive = NULL, cost_inclusive = NULL
  WHERE kind = 'purchases' AND invoice IN (SELECT invoice FROM charged_bills);
DROP TABLE charged_bills;
`;

/** What is kept beside the lines is what they came to: sales had counted there without their discounts. */
export const LINES_AFTER_DISCOUNTS = `
DROP TRIGGER line_added;
DROP TRIGGER line_changed;
CREATE TRIGGER line_added AFTER INSERT ON invoice_items
BEGIN
  INSERT INTO item_lines (item, invoice_type, date, entry, position, line, price, value)
  SELECT line.product_id, bill.invoice_type, bill.date, bill.entry, line.position, line.id,
    iif(line.quantity > 0, line.included_unit_price, 0),
    iif(line.quantity = 0, 0, line.net_amount + line.added - line.deducted)
  FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
  WHERE line.line_type = 'ITEM' AND line.product_id IS NOT NULL AND line.calculation_mode <> 'amount' AND line.id = new.id;
END;
CREATE TRIGGER line_changed AFTER UPDATE OF product_id, line_type, calculation_mode, position, quantity, included_unit_price, net_amount, added, deducted ON invoice_items
WHEN (old.product_id, old.line_type, old.calculation_mode, old.position, old.quantity, old.included_unit_price, old.net_amount, old.added, old.deducted) IS NOT (new.product_id, new.line_type, new.calculation_mode, new.position, new.quantity, new.included_unit_price, new.net_amount, new.added, new.deducted)
BEGIN
  DELETE FROM item_lines WHERE (item, invoice_type, date, entry, position, line) = (
    SELECT old.product_id, invoice_type, date, entry, old.position, old.id FROM invoice_master WHERE id = old.invoice);
  INSERT INTO item_lines (item, invoice_type, date, entry, position, line, price, value)
  SELECT line.product_id, bill.invoice_type, bill.date, bill.entry, line.position, line.id,
    iif(line.quantity > 0, line.included_unit_price, 0),
    iif(line.quantity = 0, 0, line.net_amount + line.added - line.deducted)
  FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
  WHERE line.line_type = 'ITEM' AND line.product_id IS NOT NULL AND line.calculation_mode <> 'amount' AND line.id = new.id;
END;
UPDATE item_lines SET value = iif(line.quantity = 0, 0, line.net_amount + line.added - line.deducted)
  FROM invoice_items line WHERE line.id = item_lines.line;
`;
