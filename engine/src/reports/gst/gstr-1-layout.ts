/*
 * Lays out one worked out GSTR-1 in two forms: the JSON that the portal takes, and the sheets of
 * the offline tool's workbook. Both start from documents with a row for each rate. The JSON nests
 * these rows by bill and by buyer, while a sheet keeps them flat and repeats the bill on each.
 * Taxes are worked out anew from the taxable value in both, and the HSN tables and the kinds of
 * issued documents come from shared helpers, so that the two forms agree. Tables without rows
 * vanish from the JSON but stay as sheets.
 */
import { addAmounts, mulDivAmount, subtractAmounts } from '@zarvo/bill-model/amounts';
import { formatDate } from '@zarvo/values/format';
import { rupees } from '../../figures/amounts';
import type { InvoiceType } from '../../schema/invoice-type';
import { groupRows } from './group-rows';
import { type Gstr1, HSN_SPLIT_SINCE } from './gstr-1';
import type { HsnSummaryRow } from './hsn-summary';
import { placeOfSupplyName, type ReturnDocument } from './return-documents';
import type { IssuedRange } from './series-numbers';
import { type ToolColumn, type ToolSheet, toolSheet } from './tool-sheet';

// The tax office's layouts of GSTR-1, all in one place: they change with its offline tool.

const TOOL_VERSION = 'GST3.2.2';
/**
 * Counted in characters of the string; longer descriptions are cut off in the JSON and on the
 * sheet alike.
 */
const LONGEST_DESCRIPTION = 30;

/**
 * What the tax of a row depends on. Both a named document and a sum of small sales fit it;
 * `is_interstate` may be a boolean or a number from SQL, as it is just tested for truth.
 */
interface Taxed {
  is_interstate: boolean | 0 | 1;
  rate: number;
  taxable: number;
}

/** The kinds of document whose numbers the return tells, by their number in it. */
const DOCUMENT_KINDS: readonly { number: number; name: string; types: readonly InvoiceType[] }[] = [
  { number: 1, name: 'Invoices for outward supply', types: ['SIN', 'OSL'] },
  { number: 4, name: 'Debit Note', types: ['DNI'] },
  { number: 5, name: 'Credit Note', types: ['CNI', 'SR'] },
];

/** The file that the portal takes; a table without rows is left out. */
export function gstr1Json(gstr1: Gstr1): Record<string, unknown> {
  const { gstin, month, smallSales, exempt, hsn } = gstr1;
  // The month is written as "2025-07", and the portal wants "072025" for it.
  const [year, monthNumber] = month.split('-');
  const of = (section: ReturnDocument['section']) =>
    groupRows(
      gstr1.documents.filter(document => document.section === section),
      ({ invoice_id }) => invoice_id,
    );
  // Groups twice: rate rows into bills, then bills by the GSTIN on their first row. So
  // `bills[0][0]` above a buyer's list is the first rate of his first bill, and exists since no
  // group is empty.
  const byBuyer = (section: 'b2b' | 'cdnr') => groupRows(of(section), ([{ gstin }]) => gstin);
  const tables = {
    b2b: byBuyer('b2b').map(bills => ({
      ctin: bills[0][0].gstin,
      inv: bills.map(bill => ({
        ...billHeader(bill[0]),
        pos: bill[0].place_of_supply,
        ...REGULAR,
        itms: items(bill),
      })),
    })),
    b2cl: groupRows(of('b2cl'), ([{ place_of_supply }]) => place_of_supply).map(bills => ({
      pos: bills[0][0].place_of_supply,
      inv: bills.map(bill => ({ ...billHeader(bill[0]), itms: items(bill) })),
    })),
    b2cs: smallSales.map(sales => ({
      sply_ty: sales.is_interstate ? 'INTER' : 'INTRA',
      typ: 'OE',
      pos: sales.place_of_supply,
      ...taxes(sales, 1),
    })),
    cdnr: byBuyer('cdnr').map(notes => ({
      ctin: notes[0][0].gstin,
      nt: notes.map(note => ({ ...noteHeader(note[0]), ...REGULAR, itms: items(note) })),
    })),
    cdnur: of('cdnur').map(note => ({ typ: 'B2CL', ...noteHeader(note[0]), itms: items(note) })),
    nil: exempt.map(({ is_interstate, is_registered, taxable }) => ({
      sply_ty: `${is_interstate ? 'INTR' : 'INTRA'}${is_registered ? 'B2B' : 'B2C'}`,
      expt_amt: rupees(taxable),
      nil_amt: 0,
      ngsup_amt: 0,
    })),
    hsn: hsnTables(month, hsn),
    doc_det: groupRows(issuedByKind(gstr1.issued), ({ name }) => name).map(ranges => ({
      doc_num: ranges[0].number,
      docs: ranges.map(({ from, to, total, cancelled }, index) => ({
        num: index + 1,
        from,
        to,
        totnum: total,
        cancel: cancelled,
        net_issue: total - cancelled,
      })),
    })),
  };
  // These two need an object around their rows. Wrapping them when empty would leave a member that
  // the filter below takes for filled, so an empty one becomes an empty list instead.
  const { nil, doc_det, ...others } = tables;
  const members = {
    ...others,
    nil: nil.length ? { inv: nil } : [],
    doc_issue: doc_det.length ? { doc_det } : [],
  };
  // Counting keys works for lists and objects alike: an empty list has none, and neither has the
  // HSN member when both of its tables are empty.
  return {
    gstin,
    fp: `${monthNumber}${year}`,
    version: TOOL_VERSION,
    hash: 'hash',
    ...Object.fromEntries(Object.entries(members).filter(([, rows]) => Object.keys(rows).length > 0)),
  };
}

/**
 * Goes through the kinds first, so ranges come out in the order of the return and not of the
 * series. Bills and other sales share kind 1 and are numbered on together. A range of a type that
 * no kind lists is left out.
 */
function issuedByKind(issued: readonly IssuedRange[]) {
  return DOCUMENT_KINDS.flatMap(({ types, ...kind }) =>
    issued.filter(({ invoice_type }) => types.includes(invoice_type)).map(range => ({ ...range, ...kind })),
  );
}

/**
 * Stands for what the sheets tell by "N" under Reverse Charge and by "Regular B2B". Just the
 * tables by GSTIN, b2b and cdnr, have these members.
 */
const REGULAR = { rchrg: 'N', inv_typ: 'R' };

function billHeader({ invoice_number, date, value }: ReturnDocument) {
  return { inum: invoice_number, idt: formatDate(date), val: rupees(value) };
}

/** Amounts of notes stand above zero: the letter tells the direction. */
function noteHeader({ invoice_number, date, value, sign, place_of_supply }: ReturnDocument) {
  // The bill's value loses its minus here, while the rows below the header are multiplied by the
  // sign. A row that runs against its note would therefore still come out below zero.
  return {
    ntty: noteLetter(sign),
    nt_num: invoice_number,
    nt_dt: formatDate(date),
    pos: place_of_supply,
    val: rupees(Math.abs(value)),
  };
}

function noteLetter(sign: number): string {
  return sign < 0 ? 'C' : 'D';
}

/**
 * Takes the rows of one document, a row for each rate, and numbers them from 1.
 */
function items(rates: readonly ReturnDocument[]) {
  return rates.map((rate, index) => ({ num: index + 1, itm_det: taxes(rate, rate.sign) }));
}

/**
 * The portal works out the tax of each row again and refuses another one. The books' own may be some paise off: they
 * add up the taxes of lines, each of them rounded.
 */
function taxOn(taxable: number, rate: number): number {
  // The amount is in rupees: 1.05 at 18 % is 0.189 and gives 0.19.
  return mulDivAmount(taxable, rate, 100);
}

/**
 * Paise become rupees before the tax is worked out, so the tax fits the very figure that is filed.
 * Each half is rounded by itself: 2.10 at 18 % has 0.19 twice, from 0.189. Sums of small sales
 * come with the sign 1 and may stay below zero.
 */
function taxes({ is_interstate, rate, taxable }: Taxed, sign: number) {
  const txval = rupees(taxable * sign);
  const half = taxOn(txval, rate / 2);
  return {
    rt: rate,
    txval,
    ...(is_interstate ? { iamt: taxOn(txval, rate) } : { camt: half, samt: half }),
    csamt: 0,
  };
}

/**
 * Replaces the taxes that the lines add up to. A row may mix both sorts of supply: of 3.15 at 18
 * %, 1.05 went to other states and bears 0.19 IGST, the other 2.10 bears 0.19 CGST and 0.19 SGST.
 * The value has to follow: 3.72.
 */
function withFiledTaxes(row: HsnSummaryRow): HsnSummaryRow {
  const { taxable, interstate, rate } = row;
  const igst = taxOn(interstate, rate);
  const half = taxOn(subtractAmounts(taxable, interstate), rate / 2);
  const value = [igst, half, half].reduce(addAmounts, taxable);
  return { ...row, igst, cgst: half, sgst: half, value };
}

/**
 * Amounts of these rows are in rupees already. Row numbers start anew in each table, and an empty
 * table is dropped.
 */
function hsnTables(month: string, hsn: readonly HsnSummaryRow[]): Record<string, unknown> {
  const parts = hsnParts(month, hsn).filter(({ rows }) => rows.length > 0);
  const tables = parts.map(({ member, rows }) => [
    member,
    rows.map((row, index) => ({
      num: index + 1,
      hsn_sc: row.hsn,
      desc: row.description.slice(0, LONGEST_DESCRIPTION),
      user_desc: '',
      uqc: row.uqc,
      qty: row.quantity,
      rt: row.rate,
      txval: row.taxable,
      iamt: row.igst,
      camt: row.cgst,
      samt: row.sgst,
      csamt: 0,
    })),
  ]);
  return Object.fromEntries(tables);
}

function hsnParts(month: string, hsn: readonly HsnSummaryRow[]) {
  const rows = hsn.map(withFiledTaxes);
  // Months compare rightly as strings, since they are written with the year first and a fixed
  // width. Earlier months have one table, later ones are split by whether the buyer is registered.
  if (month < HSN_SPLIT_SINCE) return [{ member: 'data', sheet: 'hsn', rows }];
  return [
    { member: 'hsn_b2b', sheet: 'hsn(b2b)', rows: rows.filter(row => row.is_registered) },
    { member: 'hsn_b2c', sheet: 'hsn(b2c)', rows: rows.filter(row => !row.is_registered) },
  ];
}

/**
 * The constant columns ignore their row, so they fit sheets of any row type.
 */
const CESS = { title: 'Cess Amount', value: () => 0 };
const APPLICABLE = { title: 'Applicable % of Tax Rate', value: () => '' };
const SHOP = { title: 'E-Commerce GSTIN', value: () => '' };
const REVERSE_CHARGE = { title: 'Reverse Charge', value: () => 'N' };

const BUYER: ToolColumn<ReturnDocument>[] = [
  { title: 'GSTIN/UIN of Recipient', value: ({ gstin }) => gstin },
  { title: 'Receiver Name', value: ({ party }) => party },
];
/**
 * The invoice value is no 'sum' column: it is the whole bill's and stands on the row of each rate,
 * so adding it up would count a bill with two rates twice.
 */
const BILL: ToolColumn<ReturnDocument>[] = [
  { title: 'Invoice Number', value: ({ invoice_number }) => invoice_number },
  { title: 'Invoice date', value: ({ date }) => date, kind: 'date' },
  { title: 'Invoice Value', value: ({ value }) => rupees(value) },
];
const NOTE: ToolColumn<ReturnDocument>[] = [
  { title: 'Note Number', value: ({ invoice_number }) => invoice_number },
  { title: 'Note Date', value: ({ date }) => date, kind: 'date' },
  { title: 'Note Type', value: ({ sign }) => noteLetter(sign) },
];
/**
 * Kept apart from the other columns of a note, as the two sheets of notes have it at different
 * places.
 */
const NOTE_VALUE: ToolColumn<ReturnDocument> = {
  title: 'Note Value',
  value: ({ value }) => rupees(Math.abs(value)),
};
const PLACE: ToolColumn<{ place_of_supply: string }> = {
  title: 'Place Of Supply',
  // The sheet wants a name where the JSON has the bare code.
  value: ({ place_of_supply }) => placeOfSupplyName(place_of_supply),
};
const RATE: ToolColumn<{ rate: number }> = { title: 'Rate', value: ({ rate }) => rate };
const TAXABLE: ToolColumn<{ taxable: number; sign?: number }> = {
  title: 'Taxable Value',
  // Rows of small sales have no sign and keep their own, so returns can push them below zero;
  // those of notes are turned by theirs.
  value: ({ taxable, sign = 1 }) => rupees(taxable * sign),
  kind: 'sum',
};

/** The sheets of the offline tool's workbook, all of them: it expects each. */
export function gstr1Sheets(gstr1: Gstr1): ToolSheet[] {
  const { documents, exempt, month, hsn, issued } = gstr1;
  const of = (section: ReturnDocument['section']) =>
    documents.filter(document => document.section === section);
  const supplyType = (name: string) => ({ title: name, value: () => 'Regular B2B' });
  return [
    toolSheet('b2b,sez,de', of('b2b'), [
      ...BUYER,
      ...BILL,
      PLACE,
      REVERSE_CHARGE,
      APPLICABLE,
      supplyType('Invoice Type'),
      SHOP,
      RATE,
      TAXABLE,
      CESS,
    ]),
    toolSheet('b2cl', of('b2cl'), [...BILL, PLACE, APPLICABLE, RATE, TAXABLE, CESS, SHOP]),
    toolSheet('b2cs', gstr1.smallSales, [
      { title: 'Type', value: () => 'OE' },
      PLACE,
      APPLICABLE,
      RATE,
      TAXABLE,
      CESS,
      SHOP,
    ]),
    toolSheet('cdnr', of('cdnr'), [
      ...[...BUYER, ...NOTE, PLACE, REVERSE_CHARGE],
      supplyType('Note Supply Type'),
      ...[NOTE_VALUE, APPLICABLE, RATE, TAXABLE, CESS],
    ]),
    toolSheet('cdnur', of('cdnur'), [
      { title: 'UR Type', value: () => 'B2CL' },
      ...[...NOTE, PLACE, NOTE_VALUE, APPLICABLE, RATE, TAXABLE, CESS],
    ]),
    toolSheet('exemp', EXEMPT_KINDS, [
      {
        title: 'Description',
        value: ({ is_interstate, is_registered }) =>
          `${is_interstate ? 'Inter' : 'Intra'}-State supplies to ${is_registered ? '' : 'un'}registered persons`,
      },
      { title: 'Nil Rated Supplies', value: () => 0 },
      {
        title: 'Exempted(other than nil rated/non GST supply)',
        // The sheet shows all four kinds, with 0 for one that the month lacks.
        value: kind => rupees(exempt.find(row => isSameKind(row, kind))?.taxable ?? 0),
        kind: 'sum',
      },
      { title: 'Non-GST Supplies', value: () => 0 },
    ]),
    ...hsnParts(month, hsn).map(({ sheet, rows }) => toolSheet(sheet, rows, HSN_COLUMNS)),
    toolSheet('docs', issuedByKind(issued), [
      { title: 'Nature of Document', value: ({ name }) => name },
      { title: 'Sr. No. From', value: ({ from }) => from },
      { title: 'Sr. No. To', value: ({ to }) => to },
      { title: 'Total Number', value: ({ total }) => total, kind: 'sum' },
      { title: 'Cancelled', value: ({ cancelled }) => cancelled, kind: 'sum' },
    ]),
  ];
}

type ExemptKind = Pick<Gstr1['exempt'][number], 'is_interstate' | 'is_registered'>;

const EXEMPT_KINDS: ExemptKind[] = [
  { is_interstate: true, is_registered: true },
  { is_interstate: false, is_registered: true },
  { is_interstate: true, is_registered: false },
  { is_interstate: false, is_registered: false },
];

function isSameKind(a: ExemptKind, b: ExemptKind): boolean {
  // Compares strictly, so the exempt rows must hold true and false: a 1 from the database would
  // not equal true.
  return a.is_interstate === b.is_interstate && a.is_registered === b.is_registered;
}

/**
 * The order is that of the tool's sheet. Its unit for pieces is written in full here, unlike in
 * the JSON.
 */
const HSN_COLUMNS: ToolColumn<HsnSummaryRow>[] = [
  { title: 'HSN', value: ({ hsn }) => hsn },
  { title: 'Description', value: ({ description }) => description.slice(0, LONGEST_DESCRIPTION) },
  { title: 'UQC', value: ({ uqc }) => (uqc === 'NOS' ? 'NOS-NUMBERS' : uqc) },
  { title: 'Total Quantity', value: ({ quantity }) => quantity },
  { title: 'Total Value', value: ({ value }) => value, kind: 'sum' },
  { title: 'Rate', value: ({ rate }) => rate },
  { title: 'Taxable Value', value: ({ taxable }) => taxable, kind: 'sum' },
  { title: 'Integrated Tax Amount', value: ({ igst }) => igst, kind: 'sum' },
  { title: 'Central Tax Amount', value: ({ cgst }) => cgst, kind: 'sum' },
  { title: 'State/UT Tax Amount', value: ({ sgst }) => sgst, kind: 'sum' },
  CESS,
];
