/*
 * Builds a GST return register from the rows of `returnDocuments`, one for each document and rate,
 * in paise. `returnRegister` puts these rows in order once, then filters, groups and sums that one
 * array into most of its parts, turning paise into rupees as each part is made; the HSN parts are
 * read from the database separately. `returnLines` takes another way: it lists single lines, whose
 * amounts SQL already gives in rupees. `inOrder` sorts for both.
 */
import type {
  GstReturnRegister,
  ReturnLine,
  ReturnSection,
} from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import type { BooksDatabase } from '@zarvo/service/database';
import { isRegistered } from '@zarvo/values/gstin';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { rupees } from '../../figures/amounts';
import { type GstLineChoice, gstLines } from '../../figures/gst-lines';
import { groupRows } from './group-rows';
import { hsnSummary } from './hsn-summary';
import {
  exemptSupplies,
  isNote,
  placeOfSupplyName,
  type ReturnDocument,
  returnDocuments,
  smallSales,
  sumOf,
} from './return-documents';

interface OrderedChoice extends GstLineChoice {
  order_by: 'date' | 'gstin';
}

interface RegisterChoice extends OrderedChoice {
  hsn_grouping: 'description' | 'hsn';
  exclude_exempt_b2b: boolean;
  exclude_other_charges: boolean;
}

interface Named {
  gstin: string;
  date: string;
  invoice_number: string;
}

/**
 * The order in which `summary` lists its rows. A section left out here would get -1 from `indexOf`
 * and come first.
 */
const SECTIONS: readonly ReturnSection[] = ['b2b', 'b2cl', 'b2cs', 'cdnr', 'cdnur', 'exempt'];

/**
 * `b2b_export` goes by GSTIN, not by section: a registered buyer's rows at rate 0, filed as
 * `exempt`, are in it unless `exclude_exempt_b2b` is set, while `details`, `exempt` and `summary`
 * keep them either way. `details` repeats a document's whole `invoice_value` at each of its rates,
 * so adding up that column counts it more than once.
 */
export function returnRegister(database: BooksDatabase, choice: RegisterChoice): GstReturnRegister {
  const { hsn_grouping, order_by, exclude_exempt_b2b, exclude_other_charges } = choice;
  const found = returnDocuments(database, choice);
  // Values are replaced before any part is made, so that `details`, the exports and `summary`
  // agree on them.
  const documents = inOrder(exclude_other_charges ? withoutOtherCharges(found) : found, order_by);
  return {
    b2b_export: documents
      .filter(document => isRegistered(document.gstin) && !isNote(document))
      .filter(({ rate }) => rate > 0 || !exclude_exempt_b2b)
      .map(document => Object.assign(commonFields(document), { invoice_value: rupees(document.value) })),
    details: documents.map(document =>
      Object.assign(commonFields(document), {
        section: document.section,
        invoice_type: document.invoice_type,
        city: document.city,
        invoice_value: rupees(document.value),
      }),
    ),
    b2cs: smallSales(documents).map(({ place_of_supply, rate, taxable }) => ({
      place_of_supply,
      place_of_supply_name: placeOfSupplyName(place_of_supply),
      rate,
      taxable: rupees(taxable),
    })),
    exempt: exemptSupplies(documents).map(({ is_interstate, is_registered, taxable }) => ({
      description: `${is_interstate ? 'Inter' : 'Intra'}-State · ${is_registered ? 'Registered' : 'Unregistered'}`,
      taxable: rupees(taxable),
    })),
    hsn: hsnSummary(database, choice, hsn_grouping).map(
      ({ is_registered: _, interstate: _interstate, ...row }) => row,
    ),
    cdnr_export: documents
      .filter(({ section }) => section === 'cdnr')
      .map(document => ({
        ...commonFields(document),
        note_type: document.sign < 0 ? 'C' : 'D',
        value: rupees(document.value),
        reference_number: document.reference_number,
        reference_date: document.reference_date,
      })),
    missing_hsn: linesWithoutHsn(database, choice),
    parties: parties(documents),
    summary: summary(documents),
  };
}

/** A year has tens of thousands of them, so that nothing here is copied twice. */
function commonFields(document: ReturnDocument) {
  // A new object at each call: callers add their own fields to it with `Object.assign`, and the
  // document itself must stay as it is for the parts made after.
  return {
    invoice_id: document.invoice_id,
    gstin: document.gstin,
    party: document.party,
    invoice_number: document.invoice_number,
    date: document.date,
    posting_date: document.posting_date,
    rate: document.rate,
    place_of_supply_name: placeOfSupplyName(document.place_of_supply),
    taxable: rupees(document.taxable),
  };
}

/** The lines with GST are all of a document but those charges. */
function withoutOtherCharges(documents: readonly ReturnDocument[]): ReturnDocument[] {
  // Sums each document over all its rates before any row is written, as every row needs the whole.
  // With 100000 + 18000 IGST at 18% and 50000 + 2500 at 5%, both rows get the value 170500. The
  // figures carry their sign, so a return's value stays below zero.
  const values = new Map<string, number>();
  for (const { invoice_id, taxable, cgst, sgst, igst } of documents) {
    values.set(invoice_id, (values.get(invoice_id) ?? 0) + taxable + cgst + sgst + igst);
  }
  return documents.map(document => ({ ...document, value: values.get(document.invoice_id) ?? 0 }));
}

/**
 * The sort is stable: rows that tie, such as the rates of one document, keep the order in which
 * the query gave them.
 */
function inOrder<Row extends Named>(rows: readonly Row[], order: 'date' | 'gstin'): Row[] {
  return rows.toSorted(
    (a, b) =>
      (order === 'gstin' ? compareCodeOrder(a.gstin, b.gstin) : 0) ||
      compareCodeOrder(a.date, b.date) ||
      (a.invoice_number === b.invoice_number ? 0 : compareText(a.invoice_number, b.invoice_number)),
  );
}

function linesWithoutHsn(database: BooksDatabase, choice: GstLineChoice): GstReturnRegister['missing_hsn'] {
  return gstLines(
    database,
    choice,
    `invoice AS invoice_id, coalesce(product_id, '') AS product_id, name AS product,
     document_number AS invoice_number, document_date AS date`,
    "AND hsn_code = '' ORDER BY document_date, entry, position",
  );
}

/**
 * Dividing by 100.0 keeps the paise, where SQLite would cut a whole-number division short: 12345 /
 * 100 is 123, 12345 / 100.0 is 123.45. The GSTIN is the one on the line, not `FILED_GSTIN`.
 */
export function returnLines(database: BooksDatabase, choice: OrderedChoice): ReturnLine[] {
  const lines = gstLines<ReturnLine>(
    database,
    choice,
    `invoice AS invoice_id, invoice_type, party_gstin AS gstin, line_type, document_date AS date,
     document_number AS invoice_number, party_name AS party, party_place AS city,
     sign * charged_taxable / 100.0 AS taxable,
     charged_cgst_rate AS cgst_rate, sign * charged_cgst / 100.0 AS cgst,
     charged_sgst_rate AS sgst_rate, sign * charged_sgst / 100.0 AS sgst,
     charged_igst_rate AS igst_rate, sign * charged_igst / 100.0 AS igst,
     sign * net_amount / 100.0 AS value`,
    'ORDER BY document_date, entry, position',
  );
  return inOrder(lines, choice.order_by);
}

/**
 * One row for each party, kind of document and GSTIN. Documents on the same account count together
 * even if the name was written differently; the first in order gives the name shown.
 */
function parties(documents: readonly ReturnDocument[]): GstReturnRegister['parties'] {
  const groups = groupRows(documents, ({ account_id, invoice_type, gstin, party }) =>
    // A party typed by name has no account.
    [account_id ?? party, invoice_type, gstin].join('|'),
  );
  return groups.map(group => {
    const [{ account_id, invoice_type, gstin, party }] = group;
    return {
      account_id: account_id ?? '',
      invoice_type,
      gstin,
      party,
      invoice_count: countDocuments(group),
      taxable: rupees(sumOf(group, 'taxable')),
    };
  });
}

function summary(documents: readonly ReturnDocument[]): GstReturnRegister['summary'] {
  const groups = groupRows(documents, ({ section }) => section);
  return groups
    .toSorted(([a], [b]) => SECTIONS.indexOf(a.section) - SECTIONS.indexOf(b.section))
    .map(group => {
      const [{ section }] = group;
      // One row for each document, since its value stands in full at every rate; `taxable` is
      // split by rate and needs all rows. A document with both taxed and exempt lines brings its
      // full value to both sections.
      const totals = groupRows(group, ({ invoice_id }) => invoice_id).map(([document]) => document);
      return {
        section,
        // Notes are taken off the small sales, but aren't sales themselves.
        invoice_count: countDocuments(section === 'b2cs' ? group.filter(row => !isNote(row)) : group),
        value: rupees(sumOf(totals, 'value')),
        taxable: rupees(sumOf(group, 'taxable')),
      };
    });
}

/**
 * Counts ids instead of rows, as a document has a row for each rate.
 */
function countDocuments(documents: readonly ReturnDocument[]): number {
  return new Set(documents.map(({ invoice_id }) => invoice_id)).size;
}
