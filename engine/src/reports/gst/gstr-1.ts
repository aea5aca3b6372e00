import { type BooksDatabase, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { daysInMonth } from '@zarvo/values/calendar-date';
import { isPortalNumber } from '@zarvo/values/document-number';
import { formatMoney } from '@zarvo/values/format';
import { companyValue } from '../../company-value';
import { paise, rupees } from '../../figures/amounts';
import { DOCUMENT_NUMBER, type GstLineChoice, gstLines } from '../../figures/gst-lines';
import { dateInYear, type Period, yearBounds } from '../../figures/year-bounds';
import { groupRows } from './group-rows';
import { type HsnSummaryRow, hsnSummary } from './hsn-summary';
import {
  type ExemptSupplies,
  exemptSupplies,
  type ReturnDocument,
  returnDocuments,
  type SmallSales,
  smallSales,
  sumOf,
} from './return-documents';
import { type IssuedRange, issuedRanges } from './series-numbers';

/** What a month's GSTR-1 says, whichever file it is written to. */
export interface Gstr1 {
  gstin: string;
  /** YYYY-MM */
  month: string;
  period: Period;
  /** Bills and notes that are named one by one, each with its rates. */
  documents: ReturnDocument[];
  /** All others: of them the return tells sums. */
  summed: ReturnDocument[];
  smallSales: SmallSales[];
  exempt: ExemptSupplies[];
  hsn: HsnSummaryRow[];
  issued: IssuedRange[];
  /**
   * What the portal refuses for its number alone, and therefore stands in no table: whole documents, each with its rates.
   * Where the number itself is one that it takes, an earlier document bears it.
   */
  leftOut: ReturnDocument[];
  /** Of documents that count in a sum, but whose numbers the portal refuses. */
  untold: IssuedRange[];
}

/** From this month on, the portal takes sales to registered buyers apart from all others. */
export const HSN_SPLIT_SINCE = '2025-05';

const MOST_NAMES = 10;

/**
 * Refuses a return that the portal would refuse, or take wrongly, and names the documents to correct. A number can't be
 * corrected any more: what has a wrong one is left out, and told beside the file.
 */
export function gstr1(database: BooksDatabase, month: string): Gstr1 {
  const gstin = companyValue(database, 'gstin');
  if (!gstin) throw new Refusal(400, 'The company has no GSTIN yet. Type it in Company Details (8 A).');
  const [year = 0, number = 0] = month.split('-').map(Number);
  const period = { start: `${month}-01`, end: `${month}-${daysInMonth(year, number)}` };
  // It would be filed as a month without any sale.
  dateInYear(yearBounds(database), period.end);
  const asked: GstLineChoice = { period, direction: 'output', purchaseDate: 'posting' };
  const found = returnDocuments(database, asked);
  const taken = new Set(laterTwins(database));
  const refused = found.filter(
    document =>
      isNamed(document) && (!isPortalNumber(document.invoice_number) || taken.has(document.invoice_id)),
  );
  const without = new Set(refused.map(({ invoice_id }) => invoice_id));
  const choice = { ...asked, without: [...without] };
  const [documents, leftOut] = split(found, ({ invoice_id }) => !without.has(invoice_id));
  const [issued, untold] = split(issuedRanges(database, period), ({ to }) => isPortalNumber(to));
  refuseUnusableHsn(database, choice);
  refuseDocuments(documents);
  const [named, summed] = split(documents, isNamed);
  refuseNamed(named);

  const made = {
    gstin,
    month,
    period,
    documents: named,
    summed,
    smallSales: smallSales(summed),
    exempt: exemptSupplies(summed),
    hsn: hsnSummary(database, choice, month < HSN_SPLIT_SINCE ? 'hsn' : 'registration'),
    issued,
    leftOut,
    untold,
  };
  refuseDisagreement(made);
  return made;
}

function isNamed({ section }: ReturnDocument): boolean {
  return section !== 'b2cs' && section !== 'exempt';
}

function split<Row>(rows: readonly Row[], isFirst: (row: Row) => boolean): [Row[], Row[]] {
  return [rows.filter(isFirst), rows.filter(row => !isFirst(row))];
}

function refuseUnusableHsn(database: BooksDatabase, choice: GstLineChoice): void {
  const lines = gstLines<{ name: string; number: string; hsn: string }>(
    database,
    choice,
    "name, document_number AS number, coalesce(nullif(present_hsn, ''), hsn) AS hsn",
    "AND hsn_code = '' ORDER BY invoice_date, entry, position",
  );
  const unusable = groupRows(lines, ({ name }) => name).map(group => {
    const [{ name, hsn }] = group;
    return `${hsn ? `${name} with ${hsn}` : name} (${listed([...new Set(group.map(({ number }) => number))])})`;
  });
  if (!unusable.length) return;
  throw new Refusal(
    400,
    `GSTR-1 needs an HSN code of 4, 6 or 8 digits for ${listed(unusable)}. Type it in the product, the charge or the note.`,
  );
}

function refuseDocuments(documents: readonly ReturnDocument[]): void {
  const misplaced = documents.filter(({ is_interstate, cgst, sgst, igst }) =>
    is_interstate ? cgst !== 0 || sgst !== 0 : igst !== 0,
  );
  refuseThese(
    numbersOf(misplaced),
    numbers =>
      `The tax does not fit the buyer's state on ${numbers}. Open each, choose its party again and save it.`,
  );
  const unrated = documents.filter(({ rate, cgst, sgst, igst }) => rate === 0 && (cgst || sgst || igst));
  refuseThese(
    numbersOf(unrated),
    numbers => `A line of ${numbers} has GST but no rate. Open each and type the rate.`,
  );
}

/**
 * The portal takes a number only once a year, and counts other sales among the bills and sales returns among the credit
 * notes: two books may have given it to both. Answers all named documents but the first with theirs.
 */
function laterTwins(database: BooksDatabase): string[] {
  const alike = rows<{ id: string; number: string }>(
    database,
    `SELECT id, number FROM (
       SELECT id, number, count(*) OVER (PARTITION BY number) AS bearers FROM (
         SELECT id, CASE invoice_type WHEN 'OSL' THEN 'SIN' WHEN 'SR' THEN 'CNI' ELSE invoice_type END || ' ' ||
           upper(${DOCUMENT_NUMBER}) AS number
         FROM invoice_master WHERE invoice_type IN ('SIN', 'OSL', 'SR', 'CNI', 'DNI')))
     WHERE bearers > 1`,
  );
  if (!alike.length) return [];
  const numberOf = new Map(alike.map(({ id, number }) => [id, number]));
  const year: GstLineChoice = { period: yearBounds(database), direction: 'output', purchaseDate: 'posting' };
  const named = returnDocuments(database, { ...year, only: [...numberOf.keys()] }).filter(isNamed);
  const ids = [...new Set(named.map(({ invoice_id }) => invoice_id))];
  return groupRows(ids, id => numberOf.get(id) ?? id).flatMap(([_, ...later]) => later);
}

/** What the portal refuses only where a document stands in a table of its own. */
function refuseNamed(documents: readonly ReturnDocument[]): void {
  refuseThese(
    numbersOf(documents.filter(({ sign, taxable }) => sign * taxable < 0)),
    numbers =>
      `The GST portal takes no amount below zero. Make two notes of ${numbers}: what raises the price, and what lowers it.`,
  );
  refuseThese(
    numbersOf(documents.filter(({ sign, value }) => sign * value < 0)),
    numbers =>
      `The GST portal takes no amount below zero, and what is taken off is more than the rest on ${numbers}.`,
  );
}

function numbersOf(documents: readonly ReturnDocument[]): string[] {
  return documents.map(({ invoice_number }) => invoice_number);
}

function refuseThese(numbers: readonly string[], sentence: (numbers: string) => string): void {
  if (numbers.length) throw new Refusal(400, sentence(listed([...new Set(numbers)])));
}

/** Both come from the same lines: what differs would be a fault that nobody may file. */
function refuseDisagreement({ documents, smallSales, exempt, hsn }: Gstr1): void {
  const others = [...smallSales, ...exempt].reduce((sum, { taxable }) => sum + taxable, 0);
  const tables = sumOf(documents, 'taxable') + others;
  const summary = hsn.reduce((sum, { taxable }) => sum + paise(taxable), 0);
  if (tables !== summary) {
    throw new Refusal(
      400,
      `The bills come to ${formatMoney(rupees(tables))}, the HSN summary to ${formatMoney(rupees(summary))}. Choose the view "HSN empty" and fill in the missing codes.`,
    );
  }
}

export function listed(names: readonly string[]): string {
  const more = names.length - MOST_NAMES;
  return names.slice(0, MOST_NAMES).join(', ') + (more > 0 ? ` and ${more} more` : '');
}
