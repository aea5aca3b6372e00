/*
 * Finds the newest bill lines on which an item was sold or bought, for the party asked about and
 * for everybody else. The present books are asked first, then last year's under the ids the item
 * had there. For each book, ids are picked per item and marked as the party's or not, and the full
 * lines are then read by id. The two years are joined at the end and cut to one limit for each
 * group.
 */
import type { PriceHistoryLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, rows, values } from '@zarvo/service/database';
import { rupees, units } from '../figures/amounts';
import { linesFor } from '../figures/bill-lines';
import { BILLED_PARTY, type PartyQuery, partyCondition } from '../figures/bill-party';
import { CHARGED, CHARGED_DISCOUNT, CHARGED_PRICE } from '../figures/gst-lines';
import { fromLastYear } from '../other-books/last-year';
import { earlierRecords, inLastYear } from '../present-record';

/**
 * Limits each id query and also each group in the joined answer.
 */
const MOST_LINES = 20;

/** A supplier without a GSTIN billed his whole price: it stands there as on his paper. */
const LINE = `
  id, invoice_date AS date, invoice_number AS bill, party_name AS party, party_place AS place, batch_number AS batch,
  quantity, ${CHARGED_PRICE} AS rate, included_unit_price AS rate_incl, ${CHARGED.charged_taxable} AS taxable,
  net_amount, ${CHARGED_DISCOUNT} AS discount`;

/** What the item was last sold or bought for: by this party, and by others, newest first. */
export function priceHistory(
  database: BooksDatabase,
  item: string,
  kind: 'sale' | 'purchase',
  query: PartyQuery,
): { lines: PriceHistoryLine[]; previous_year: string } {
  const last = fromLastYear(database, (books, year) => {
    // The item may answer to several ids in last year's books, so lines are looked up for a list
    // of them.
    const earlier = [...earlierRecords(database, 'item', [item]).keys()];
    return linesOf(books, earlier, kind, inLastYear(database, query)).map(line => ({ ...line, year }));
  });
  // These counters are shared by both years. The present year's lines come first: if it has 15 of
  // the party, only 5 places are left for last year's.
  const left = { party: MOST_LINES, others: MOST_LINES };
  return {
    previous_year: last.previous_year,
    lines: [...linesOf(database, [item], kind, query), ...last.found].filter(
      line => left[line.this_party ? 'party' : 'others']-- > 0,
    ),
  };
}

function linesOf(
  database: BooksDatabase,
  items: readonly string[],
  kind: 'sale' | 'purchase',
  query: PartyQuery,
): PriceHistoryLine[] {
  const type = kind === 'sale' ? 'SIN' : 'PIN';
  // Up to 20 ids of the party and 20 of others for each item, so several items can yield more than
  // the caller keeps.
  const latest = new Map(items.flatMap(item => [...latestLines(database, item, type, query)]));
  const stored = rows<Omit<PriceHistoryLine, 'year' | 'this_party'>>(
    database,
    `SELECT ${LINE} FROM (${linesFor(LINE)}) line WHERE id IN (SELECT value FROM json_each(?))
     ORDER BY line.date DESC, entry DESC, position`,
    JSON.stringify([...latest.keys()]),
  );
  return stored.map(({ quantity, taxable, net_amount, discount, ...line }) => ({
    ...line,
    quantity: units(quantity),
    taxable: rupees(taxable),
    net_amount: rupees(net_amount),
    discount: rupees(discount),
    year: '',
    this_party: latest.get(line.id) === true,
  }));
}

/** Of a party with fewer bills, these are looked through for the item; else the item's lines for the party. */
const MANY_BILLS = 500;

/**
 * CROSS JOIN makes SQLite keep this join order: it goes through the item's lines and tests the
 * party of each bill.
 */
const linesOfItem = (condition: string) => `
  SELECT sold.line FROM item_lines sold CROSS JOIN invoice_master bill ON bill.entry = sold.entry ${BILLED_PARTY}
  WHERE sold.item = @item AND sold.invoice_type = @type AND ${condition}
  ORDER BY sold.date DESC, sold.entry DESC, sold.position DESC LIMIT ${MOST_LINES}`;
/**
 * Here the party's bills come first, and each is searched for the item.
 */
const linesOfParty = (isParty: string) => `
  SELECT sold.line FROM invoice_master bill ${BILLED_PARTY}
  CROSS JOIN item_lines sold ON (sold.item, sold.invoice_type, sold.date, sold.entry) = (@item, @type, bill.date, bill.entry)
  WHERE ${isParty} ORDER BY bill.date DESC, bill.entry DESC, sold.position DESC LIMIT ${MOST_LINES}`;

/** Ids of the lines to show, and whether the party is the same. */
function latestLines(
  database: BooksDatabase,
  item: string,
  type: 'SIN' | 'PIN',
  query: PartyQuery,
): Map<string, boolean> {
  const { isParty, party } = partyCondition(query);
  // The limit ends the count at 500, so a party with exactly 500 bills already counts as having
  // many.
  const someBills = `SELECT 1 FROM invoice_master bill ${BILLED_PARTY} WHERE ${isParty} LIMIT ${MANY_BILLS}`;
  const hasMany = values(database, someBills, { party }).length === MANY_BILLS;
  const find = (sql: string) => values<string>(database, sql, { item, type, party });
  // IS NOT TRUE also takes bills where the condition is null, so a line falls into exactly one of
  // the two groups.
  return new Map([
    ...find(hasMany ? linesOfItem(isParty) : linesOfParty(isParty)).map(id => [id, true] as const),
    ...find(linesOfItem(`(${isParty}) IS NOT TRUE`)).map(id => [id, false] as const),
  ]);
}
