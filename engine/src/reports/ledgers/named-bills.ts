/*
 * Finds the bills that returns and notes name, with the goods on them. This year's books are
 * searched first, then last year's for the papers still without a bill and for last year's own.
 * Papers go into the query as a JSON array and are recognised by their place in it, and the result
 * is keyed by the paper objects themselves, so a caller has to look up with the very objects it
 * passed.
 */
import { type BooksDatabase, rows, tuples } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { isNamedBill, isOwnBill, OWN_BILLS } from '../../figures/bill-party';
import { fromLastYear } from '../../other-books/last-year';
import { earlierRecords, presentRecord } from '../../present-record';
import { earlierLines } from '../goods/last-year-lines';

/** A return or a note, with what it says of its bill. */
export interface NamingPaper {
  kind: string;
  original_invoice_number: string;
  original_invoice_date: string;
}

/** A line of goods as it was billed, in paise and thousandths, with the price that was agreed for it. */
export interface PricedLine {
  id: string;
  item: string;
  batch: string;
  quantity: number;
  net: number;
  agreed: number;
}

export interface NamedBill {
  id: string;
  lines: readonly PricedLine[];
}

/** The bills that papers of an account name: this year's may name one of either year, `earlier` ones one of last year. */
export function namedBills<Paper extends NamingPaper>(
  database: BooksDatabase,
  account: string,
  { papers, earlier }: Record<'papers' | 'earlier', readonly Paper[]>,
): ReadonlyMap<Paper, NamedBill> {
  const isNaming = (paper: Paper) => paper.original_invoice_number.trim() !== '';
  const naming = papers.filter(isNaming);
  const found = findBills(database, [account], naming);
  // When this is empty, last year's books needn't be read at all.
  const others = [...earlier.filter(isNaming), ...naming.filter(paper => !found.has(paper))];
  if (!others.length) return found;
  // Last year's books know the account by their own ids, of which there may be several.
  const accounts = [...earlierRecords(database, 'account', [account]).keys()];
  const known = earlierLines(database);
  const last = fromLastYear(database, books => [...findBills(books, accounts, others)]);
  for (const [paper, { id, lines }] of last.found) {
    // Lines of last year are put in this year's terms: an item without a present record gets an
    // empty id, and a price kept in this year's books goes before the one that last year has.
    const present = lines.map(line => ({
      ...line,
      item: presentRecord(database, 'item', line.item) ?? '',
      agreed: known.get(line.id)?.price ?? line.agreed,
    }));
    found.set(paper, { id, lines: present });
  }
  return found;
}

const ASKED = (field: keyof NamingPaper) => `(paper.value ->> '${field}')`;

const DATE = ASKED('original_invoice_date');
const IS_NAMED = isNamedBill({
  ...{ type: ASKED('kind'), account: 'own.value', gstin: "''", name: "''" },
  ...{ number: ASKED('original_invoice_number'), date: DATE },
});
/**
 * SQLite keeps the order of a CROSS JOIN, so it goes from each paper to its bills and not from all
 * bills to the papers.
 */
const PAPERS = 'SELECT paper.key, named.id FROM json_each(@papers) paper CROSS JOIN json_each(@accounts) own';

/**
 * A paper falls into one half only: with a date it is compared with all bills, without one just
 * with the account's own.
 */
const NAMED = `
  ${PAPERS} CROSS JOIN invoice_master named WHERE ${DATE} <> '' AND ${IS_NAMED}
  UNION ALL ${PAPERS} CROSS JOIN ${OWN_BILLS} WHERE ${DATE} = '' AND ${isOwnBill('own.value')} AND ${IS_NAMED}`;

/**
 * Quantities above zero let `priceGivenBack` divide by them.
 */
const LINES = `
  SELECT id, invoice, product_id AS item, batch_number AS batch, quantity, net_amount AS net, agreed_unit_price AS agreed
  FROM invoice_items WHERE invoice IN (SELECT value FROM json_each(?)) AND product_id IS NOT NULL AND quantity > 0
  ORDER BY position`;

function findBills<Paper extends NamingPaper>(
  books: BooksDatabase,
  accounts: readonly string[],
  papers: readonly Paper[],
): Map<Paper, NamedBill> {
  const named = tuples<[place: number, bill: string]>(books, NAMED, {
    papers: JSON.stringify(papers),
    accounts: JSON.stringify(accounts),
  });
  // Several papers may name one bill; its lines are read once.
  const bills = JSON.stringify([...new Set(named.map(([, bill]) => bill))]);
  const lines = groupBy(rows<PricedLine & { invoice: string }>(books, LINES, bills), line => line.invoice);
  return new Map(
    named.flatMap(([place, id]) => {
      // The key of a JSON array element is its index, which leads back to the paper.
      const paper = papers[place];
      return paper ? [[paper, { id, lines: lines.get(id) ?? [] }]] : [];
    }),
  );
}
