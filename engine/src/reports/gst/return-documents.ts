import type { ReturnSection } from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { isRegistered } from '@zarvo/values/gstin';
import { stateName } from '@zarvo/values/states';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { companyValue } from '../../company-value';
import { type GstLineChoice, gstLines } from '../../figures/gst-lines';
import { registeredParty } from '../../figures/registered';
import { yearBounds } from '../../figures/year-bounds';
import { fromLastYear } from '../../other-books/last-year';
import type { InvoiceType } from '../../schema/invoice-type';
import { groupRows } from './group-rows';

/**
 * What a document brings to a return at one rate, in paise: below zero where it lowers the return. Its own total
 * stands at each rate.
 */
export interface ReturnDocument {
  section: ReturnSection;
  invoice_id: string;
  invoice_type: InvoiceType;
  account_id: string | null;
  gstin: string;
  party: string;
  city: string;
  /** The number that the return names it by. */
  invoice_number: string;
  date: string;
  posting_date: string;
  place_of_supply: string;
  is_interstate: 0 | 1;
  sign: 1 | -1;
  value: number;
  /** The bill that a note or return corrects. */
  reference_number: string;
  reference_date: string;
  rate: number;
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
}

type FoundDocument = Omit<ReturnDocument, 'section'>;

type TaxFigure = 'taxable' | 'cgst' | 'sgst' | 'igst';

/** What buyers without a GSTIN took in one state at one rate, less what came back. */
export interface SmallSales extends Record<TaxFigure, number> {
  place_of_supply: string;
  is_interstate: boolean;
  rate: number;
}

export interface ExemptSupplies {
  is_interstate: boolean;
  is_registered: boolean;
  taxable: number;
}

/** Whether a line of `gstLines` is taxed as one to or from another state than the company's, `@state`. */
export const IS_INTERSTATE = "party_state NOT IN ('', @state)";

const COLUMNS = `
  invoice AS invoice_id, invoice_type, party_account AS account_id, party_gstin AS gstin, party_name AS party,
  party_place AS city, document_number AS invoice_number, document_date AS date, date AS posting_date,
  place_of_supply, ${IS_INTERSTATE} AS is_interstate, sign, sign * bill_amount AS value,
  original_invoice_number AS reference_number, max(original_invoice_date) AS reference_date,
  charged_rate AS rate, sign * sum(charged_taxable) AS taxable, sign * sum(charged_cgst) AS cgst,
  sign * sum(charged_sgst) AS sgst, sign * sum(charged_igst) AS igst`;

const SUPPLIES: ReadonlySet<InvoiceType> = new Set(['SIN', 'OSL', 'PIN', 'OPN']);

/** All documents of a return, by date and number. */
export function returnDocuments(database: BooksDatabase, choice: GstLineChoice): ReturnDocument[] {
  const state = companyValue(database, 'state_code');
  const found = gstLines<FoundDocument>(
    database,
    choice,
    COLUMNS,
    'GROUP BY entry, charged_rate ORDER BY document_date, series, series_number, charged_rate',
    { state },
  );
  const corrections = ofLargeBills(database, state, found);
  // Copies of a year's documents would take as long as reading them.
  return found.map(document => Object.assign(document, { section: sectionOf(document, corrections) }));
}

export function isNote({ invoice_type }: Pick<ReturnDocument, 'invoice_type'>): boolean {
  return !SUPPLIES.has(invoice_type);
}

export function smallSales(documents: readonly ReturnDocument[]): SmallSales[] {
  const small = documents.filter(({ section }) => section === 'b2cs');
  return groupRows(small, ({ place_of_supply, rate }) => `${place_of_supply} ${rate}`)
    .map(group => {
      const [{ place_of_supply, is_interstate, rate }] = group;
      return {
        place_of_supply,
        is_interstate: is_interstate === 1,
        rate,
        taxable: sumOf(group, 'taxable'),
        cgst: sumOf(group, 'cgst'),
        sgst: sumOf(group, 'sgst'),
        igst: sumOf(group, 'igst'),
      };
    })
    .sort((a, b) => compareCodeOrder(a.place_of_supply, b.place_of_supply) || a.rate - b.rate);
}

/** To other states before those inside, to registered buyers before others. */
export function exemptSupplies(documents: readonly ReturnDocument[]): ExemptSupplies[] {
  const exempt = documents.filter(({ section }) => section === 'exempt');
  return groupRows(exempt, ({ gstin, is_interstate }) => `${isRegistered(gstin) ? 0 : 1}${1 - is_interstate}`)
    .map(group => {
      const [{ gstin, is_interstate }] = group;
      const taxable = sumOf(group, 'taxable');
      return { is_interstate: is_interstate === 1, is_registered: isRegistered(gstin), taxable };
    })
    .sort(
      (a, b) =>
        Number(b.is_registered) - Number(a.is_registered) ||
        Number(b.is_interstate) - Number(a.is_interstate),
    );
}

export function sumOf(documents: readonly ReturnDocument[], figure: TaxFigure | 'value'): number {
  return documents.reduce((sum, document) => sum + document[figure], 0);
}

/** Each line counts in one section: what bears no tax is exempt, whoever bought it. */
function sectionOf(document: FoundDocument, corrections: ReadonlySet<string>): ReturnSection {
  if (document.rate === 0) return 'exempt';
  if (isRegistered(document.gstin)) return isNote(document) ? 'cdnr' : 'b2b';
  if (!document.is_interstate) return 'b2cs';
  if (!isNote(document)) return isLarge(document) ? 'b2cl' : 'b2cs';
  return corrections.has(document.invoice_id) ? 'cdnur' : 'b2cs';
}

const LARGE_PAISE = 100_000_00;

/** Bills to other states above it are named one by one, though their buyers have no GSTIN. */
function isLarge({ date, value }: { date: string; value: number }): boolean {
  return value > (date < '2024-08-01' ? 250_000_00 : LARGE_PAISE);
}

/** The notes that correct such a bill. One is named as a whole, though its charges or other goods are of no such bill. */
function ofLargeBills(
  database: BooksDatabase,
  state: string,
  documents: readonly FoundDocument[],
): Set<string> {
  const notes = documents.filter(
    document => isNote(document) && !isRegistered(document.gstin) && document.is_interstate,
  );
  if (!notes.length) return new Set();
  const references = rows<{ invoice: string; number: string; date: string }>(
    database,
    `SELECT invoice, original_invoice_number AS number, original_invoice_date AS date FROM invoice_items
     WHERE invoice IN (SELECT value FROM json_each(?)) AND original_invoice_number <> ''`,
    JSON.stringify(notes.map(({ invoice_id }) => invoice_id)),
  );
  const { start } = yearBounds(database);
  const isOfLastYear = references.some(({ date }) => date && date < start);
  const bills = new Set([
    ...findLargeBills(database, state),
    ...(isOfLastYear ? fromLastYear(database, books => findLargeBills(books, state)).found : []),
  ]);
  return new Set(
    references.filter(({ number, date }) => bills.has(billKey(number, date))).map(({ invoice }) => invoice),
  );
}

function findLargeBills(database: BooksDatabase, state: string): string[] {
  const bills = rows<{ number: string; date: string; value: number }>(
    database,
    `SELECT invoice_number AS number, invoice_date AS date, net_amount AS value
     FROM invoice_master bill JOIN invoice_party_details party ON party.id = bill.party
     WHERE invoice_type IN ('SIN', 'OSL') AND net_amount > ${LARGE_PAISE}
       AND ${registeredParty('party.gstin', false)} AND party.state_code NOT IN ('', ?)`,
    state,
  );
  // Notes may name a bill by its number alone.
  return bills.filter(isLarge).flatMap(({ number, date }) => [billKey(number, date), billKey(number)]);
}

function billKey(number: string, date = ''): string {
  return `${number.trim().toUpperCase()} ${date}`;
}

/** "37-Andhra Pradesh", as the portal writes it. */
export function placeOfSupplyName(state: string): string {
  const name = stateName(state).replaceAll(' and ', ' & ');
  return [state, name].filter(Boolean).join('-');
}
