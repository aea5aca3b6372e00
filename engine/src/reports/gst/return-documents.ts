import type { ReturnSection } from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import type { BooksDatabase } from '@zarvo/service/database';
import { isRegistered } from '@zarvo/values/gstin';
import { stateName } from '@zarvo/values/states';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { companyValue } from '../../company-value';
import { type GstLineChoice, gstLines } from '../../figures/gst-lines';
import type { InvoiceType } from '../../schema/invoice-type';
import { billedWithoutGstin, isLarge, ofLargeBills } from './corrected-bills';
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

/** Whether a line of `gstLines` is taxed as one to or from another state than the company's. */
export const IS_INTERSTATE = "party_state NOT IN ('', @state)";
/** The GSTIN under which a return has a line. */
export const FILED_GSTIN =
  "iif(invoice IN (SELECT value FROM json_each(@billedWithoutGstin)), '', party_gstin)";

/** The values of these two. */
export function filingValues(database: BooksDatabase, choice: GstLineChoice) {
  const documents = choice.direction === 'input' ? [] : billedWithoutGstin(database, choice);
  return { state: companyValue(database, 'state_code'), billedWithoutGstin: JSON.stringify(documents) };
}

const COLUMNS = `
  invoice AS invoice_id, invoice_type, party_account AS account_id, ${FILED_GSTIN} AS gstin, party_name AS party,
  party_place AS city, document_number AS invoice_number, document_date AS date, date AS posting_date,
  place_of_supply, ${IS_INTERSTATE} AS is_interstate, sign, sign * bill_amount AS value,
  original_invoice_number AS reference_number, max(original_invoice_date) AS reference_date,
  charged_rate AS rate, sign * sum(charged_taxable) AS taxable, sign * sum(charged_cgst) AS cgst,
  sign * sum(charged_sgst) AS sgst, sign * sum(charged_igst) AS igst`;

const SUPPLIES: ReadonlySet<InvoiceType> = new Set(['SIN', 'OSL', 'PIN', 'OPN']);

/** All documents of a return, by date and number. */
export function returnDocuments(database: BooksDatabase, choice: GstLineChoice): ReturnDocument[] {
  const values = filingValues(database, choice);
  const found = gstLines<FoundDocument>(
    database,
    choice,
    COLUMNS,
    'GROUP BY entry, charged_rate ORDER BY document_date, series, series_number, charged_rate',
    values,
  );
  const unnamed = found.filter(
    document => isNote(document) && !isRegistered(document.gstin) && document.is_interstate,
  );
  const corrections = ofLargeBills(database, values.state, unnamed);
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

/** "37-Andhra Pradesh", as the portal writes it. */
export function placeOfSupplyName(state: string): string {
  const name = stateName(state).replaceAll(' and ', ' & ');
  return [state, name].filter(Boolean).join('-');
}
