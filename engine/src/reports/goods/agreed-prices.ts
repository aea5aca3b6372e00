/*
 * Stores prices agreed after billing, for lines of this year's bills and of last year's. The lines
 * are looked up first in this year's books, and only those not found there are sought in last
 * year's. A change is then checked against what its sender last saw, and written to the table that
 * fits the line's origin. The order of the checks decides which refusal a request gets: a stale
 * one gets 409 before its new price is looked at.
 */
import type { AgreedPriceChange } from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { type BooksDatabase, row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { isTooLarge, thousandths } from '../../figures/amounts';
import { fromLastYear } from '../../other-books/last-year';
import type { Change } from '../../writing/change';
import { earlierLines } from './last-year-lines';

interface PricedLine {
  name: string;
  number: string;
  quantity: number;
  price: number;
}

/**
 * Bill, item and batch must match along with the line's id, so a line that was given another item
 * or batch since the report was read isn't found.
 */
const LINE = `
  SELECT line.name, bill.invoice_number AS number, line.quantity, line.agreed_unit_price AS price
  FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
  WHERE line.id = ? AND line.invoice = ? AND line.product_id = ? AND line.batch_number = ?`;

/** Notes the prices that were agreed after the bills were made; they change no figure of a bill. */
export function setAgreedPrices(
  change: Change,
  { changes, confirm_nonpositive }: { changes: readonly AgreedPriceChange[]; confirm_nonpositive: boolean },
): void {
  const lines = findLines(change.database, changes);
  const earlier = findEarlierLines(
    change.database,
    changes.filter(({ line_id }) => !lines.has(line_id)),
  );
  for (const wanted of changes) {
    const { line_id, agreed_price } = wanted;
    const line = lines.get(line_id) ?? earlier.get(line_id);
    if (!line) throw new Refusal(409, 'A billed line was changed meanwhile. Refresh the report.');
    // The stored quantity is in thousandths, so an expected 2.5 is compared as 2500.
    const isExpected =
      line.price === wanted.expected_agreed_price && line.quantity === thousandths(wanted.expected_quantity);
    if (!isExpected) {
      throw new Refusal(
        409,
        `The price or quantity of ${line.name} on ${line.number} was changed meanwhile. Refresh the report.`,
      );
    }
    if (isTooLarge(agreed_price)) throw new Refusal(400, `The price of ${line.name} is too large.`);
    if (agreed_price <= 0 && !confirm_nonpositive) {
      throw new Refusal(400, `Confirm that ${line.name} has no agreed price any more.`);
    }
    // `lines` holds only this year's lines; a line found through `earlier` gets its price in
    // `earlier_lines`, under the same id.
    const table = lines.has(line_id) ? 'invoice_items' : 'earlier_lines';
    change.put(table, line_id, { agreed_unit_price: agreed_price });
  }
}

function findLines(
  database: BooksDatabase,
  changes: readonly AgreedPriceChange[],
): ReadonlyMap<string, PricedLine> {
  return new Map(
    changes.flatMap(({ line_id, invoice_id, product_id, batch }) => {
      const line = row<PricedLine>(database, LINE, line_id, invoice_id, product_id, batch);
      return line ? [[line_id, line]] : [];
    }),
  );
}

/**
 * The chosen lines that stand in last year's books. Those books aren't changed any more, so this year's books keep the
 * agreed price.
 */
function findEarlierLines(
  database: BooksDatabase,
  changes: readonly AgreedPriceChange[],
): ReadonlyMap<string, PricedLine> {
  // Without this, last year's books would be consulted even when this year's hold all the lines.
  if (!changes.length) return new Map();
  const known = earlierLines(database);
  const { found } = fromLastYear(database, books => [...findLines(books, changes)]);
  // A price noted this year goes before the one in last year's books: with 0 there and 20 noted
  // here, a change must expect 20. A noted 0 counts as well, since `??` passes over only null and
  // undefined.
  return new Map(found.map(([id, line]) => [id, { ...line, price: known.get(id)?.price ?? line.price }]));
}
