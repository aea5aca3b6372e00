import { mulDivAmount } from '@zarvo/bill-model/amounts';
import type { PriceHistoryLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { type BooksDatabase, rows, tuples } from '@zarvo/service/database';
import { rupees, units } from '../figures/amounts';
import { fromLastYear } from '../last-year';
import { type PartyQuery, partyCondition } from './bill-party';

const MOST_LINES = 20;

type StoredLine = Omit<PriceHistoryLine, 'year' | 'this_party'> & {
  discount_tax_basis: string;
  tax_rate: number;
};

/** What the item was last sold or bought for: by this party, and by others, newest first. */
export function priceHistory(
  database: BooksDatabase,
  item: string,
  kind: 'sale' | 'purchase',
  query: PartyQuery,
): { lines: PriceHistoryLine[]; previous_year: string } {
  const last = fromLastYear(database, (books, year) =>
    linesOf(books, item, kind, query).map(line => ({ ...line, year })),
  );
  const left = { party: MOST_LINES, others: MOST_LINES };
  return {
    previous_year: last.previous_year,
    lines: [...linesOf(database, item, kind, query), ...last.found].filter(
      line => left[line.this_party ? 'party' : 'others']-- > 0,
    ),
  };
}

function linesOf(
  database: BooksDatabase,
  item: string,
  kind: 'sale' | 'purchase',
  query: PartyQuery,
): PriceHistoryLine[] {
  const latest = latestLines(database, item, kind === 'sale' ? 'SIN' : 'PIN', query);
  const stored = rows<StoredLine>(
    database,
    `SELECT line.id, bill.invoice_date AS date, bill.invoice_number AS bill, party.name AS party, party.place,
       line.batch_number AS batch, line.quantity, line.excluded_unit_price AS rate,
       line.included_unit_price AS rate_incl, line.taxable_amount AS taxable, line.net_amount,
       line.discount_amount AS discount, line.discount_tax_basis, line.tax_rate
     FROM json_each(?) chosen
     JOIN invoice_items line ON line.id = chosen.value
     JOIN invoice_master bill ON bill.id = line.invoice
     JOIN invoice_party_details party ON party.id = bill.party
     ORDER BY chosen.key`,
    JSON.stringify([...latest.keys()]),
  );
  return stored.map(line => ({ ...shownLine(line), this_party: latest.get(line.id) === true }));
}

/** Ids of the lines to show, and whether the party is the same: a popular item has thousands, so few are read whole. */
function latestLines(
  database: BooksDatabase,
  item: string,
  type: 'SIN' | 'PIN',
  query: PartyQuery,
): Map<string, boolean> {
  const { isParty, party } = partyCondition(query);
  const rows = tuples<[id: string, isParty: number | null]>(
    database,
    `SELECT line.id, ${isParty} FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
     WHERE line.product_id = @item AND bill.invoice_type = @type AND line.line_type = 'ITEM'
       AND line.calculation_mode <> 'amount'
     ORDER BY bill.date DESC, bill.entry DESC, line.position`,
    { item, party, type },
  );
  const left = { party: MOST_LINES, others: MOST_LINES };
  return new Map(
    rows
      .filter(([, isOfParty]) => left[isOfParty ? 'party' : 'others']-- > 0)
      .map(([id, isOfParty]) => [id, Boolean(isOfParty)]),
  );
}

/** A discount that was taken off a price with GST is given without it, as the taxable value is. */
function shownLine({
  discount_tax_basis,
  tax_rate,
  ...line
}: StoredLine): Omit<PriceHistoryLine, 'this_party'> {
  const discount = rupees(line.discount);
  return {
    ...line,
    year: '',
    quantity: units(line.quantity),
    taxable: rupees(line.taxable),
    net_amount: rupees(line.net_amount),
    discount: discount_tax_basis === 'inclusive' ? mulDivAmount(discount, 100, 100 + tax_rate) : discount,
  };
}
