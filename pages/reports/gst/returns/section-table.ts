/*
 * Turns a GST register into the one table that a view shows. returnSectionTable looks the view up
 * in SECTIONS; the maker found there picks its rows from the register and hands them, with a rule
 * for columns, ids and extra cells, to `table`, which builds the lines. Sales and purchases share
 * the makers, and `isSales` changes titles, columns and filters. Lines keep the order of the
 * register, except in the list of bills without a GSTIN, which are merged and sorted first.
 * Search, sort and totals come later, in section.ts.
 */
import type {
  GstReturnRegister,
  ReturnDetail,
  ReturnLine,
} from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import { isRegistered } from '@zarvo/values/gstin';
import { roundToPaise } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import {
  absoluteAmount,
  distinctReceivedDate,
  type GstReturnLine,
  type ReturnCell,
  type ReturnColumn,
  returnColumn,
} from './return-column';
import type { GstReturnType, GstReturnView } from './route';

export interface SectionTable {
  /** The column whose text typed letters look for. */
  jump: string;
  /**
   * The keys are also the only ones a sort may name, and the columns marked as totals are the ones
   * that sumReturnLines adds up.
   */
  columns: readonly ReturnColumn[];
  lines: readonly GstReturnLine[];
}

/** A register, with the lines of its documents for the one table that shows them. */
export interface ReturnAnswer extends GstReturnRegister {
  /**
   * When these are absent, the b2cs-details table takes an empty list and shows no lines.
   */
  lines?: readonly ReturnLine[];
}

type SectionMaker = (register: ReturnAnswer, isSales: boolean) => SectionTable;

const column = returnColumn;
const RATE = column('rate', 'Rate %', 'rate');
/**
 * The last argument marks a column for the totals. It is left off where a figure repeats on
 * several lines or makes no sense as a sum.
 */
const TAXABLE = column('taxable', 'Tax.Value', 'money', true);
const PLACE = column('place_of_supply_name', 'Place of Supply', 'text');
const APPLICABLE = column('applicable_rate', 'Applicable %', 'code');

interface TableRule<Row> {
  /**
   * A key that neither the row nor `more` fills gives an empty cell, so a column can stand here
   * just because the portal's file has it, as `ecommerce_gstin` does.
   */
  columns: readonly ReturnColumn[];
  /** The parts that make a line's id; where two lines may be alike, its place is one of them. */
  id(row: Row, place: number): readonly ReturnCell[];
  /** The cells that the answer lacks, or has in another form. */
  more?(row: Row): Readonly<Record<string, ReturnCell>>;
}

/** The tables of the GST portal's offline files, each with the columns that only the portal reads. */
const SECTIONS: Record<GstReturnView, SectionMaker> = {
  // A bill has a row for each of its rates, and its whole value stands on each. So `invoice_value`
  // has no total: a bill of 1200 with two rates would add up to 2400. The taxable amounts are
  // split by rate and can be summed.
  b2b: ({ b2b_export: bills }, isSales) =>
    table('party', bills, {
      columns: [
        column('gstin', 'G S T I N', 'code'),
        column('party', isSales ? 'Cust.Name' : 'Supplier Name', 'text'),
        column('invoice_number', 'Inv.No', 'code'),
        ...dateColumns(bills, isSales),
        column('invoice_value', 'Inv.Value', 'money'),
        PLACE,
        column('reverse_charge', 'Rev.Chg', 'code'),
        ...applicable(isSales),
        column('invoice_type', 'Inv.Type', 'code'),
        column('ecommerce_gstin', 'E-Com GSTIN', 'code'),
        RATE,
        TAXABLE,
        column('cess', 'Cess', 'code'),
      ],
      id: (bill, place) => [bill.invoice_id, bill.rate, place],
      // These cells are the same on every line, and the search finds lines by them, too.
      more: () => ({ reverse_charge: 'N', invoice_type: isSales ? 'Regular B2B' : 'Regular' }),
    }),
  b2cl: ({ details }, isSales) => {
    // The details hold rows of several sections. The filtered list also goes to dateColumns, so a
    // late receipt in another section doesn't bring up the column of receipt here.
    const bills = details.filter(({ section }) => section === 'b2cl');
    return table('invoice_number', bills, {
      columns: [
        column('invoice_number', 'Inv.No', 'code'),
        ...dateColumns(bills, isSales),
        column('invoice_value', 'Inv.Value', 'money'),
        PLACE,
        ...applicable(isSales),
        RATE,
        TAXABLE,
        column('cess', 'Cess', 'code'),
        column('ecommerce', 'E-Com GSTIN', 'code'),
      ],
      id: (bill, place) => [bill.invoice_id, bill.rate, place],
    });
  },
  b2cs: ({ b2cs }, isSales) =>
    table('place_of_supply_name', b2cs, {
      columns: [
        column('type', 'Type', 'code'),
        PLACE,
        ...applicable(isSales),
        RATE,
        TAXABLE,
        column('cess', 'Cess', 'code'),
        column('ecommerce', 'E-Com GSTIN', 'code'),
      ],
      id: (sales, place) => [sales.place_of_supply, sales.rate, place],
      more: () => ({ type: 'OE' }),
    }),
  exempt: ({ exempt }, isSales) =>
    table('description', exempt, {
      columns: [
        column('description', 'Description', 'text'),
        column('nil_rated', 'Nil Rated', 'money', true),
        column('exempt', 'Exempted', 'money', true),
        column('non_gst', 'Non-GST', 'money', true),
      ],
      id: (_, place) => ['exempt', place],
      // The whole amount goes to the exempted column, and the other two stay at zero: a row of 10
      // gives 0, 10 and 0. The description replaces the register's own, since `more` is spread
      // last.
      more: ({ description, taxable }) => ({
        description: exemptDescription(description, isSales ? 'to' : 'from'),
        nil_rated: 0,
        exempt: taxable,
        non_gst: 0,
      }),
    }),
  hsn: ({ hsn }, isSales) =>
    table('description', hsn, {
      columns: [
        column('hsn', 'HSN', 'code'),
        column('description', 'Description', 'text'),
        column('uqc', 'UQC', 'code'),
        column('quantity', 'Qty', 'qty'),
        column('value', 'Total Value', 'money', true),
        ...(isSales ? [RATE] : []),
        TAXABLE,
        column('igst', 'IGST', 'money', true),
        column('cgst', 'CGST', 'money', true),
        column('sgst', 'SGST', 'money', true),
        column('cess', 'Cess', 'money'),
      ],
      // The rate belongs to the id for purchases as well, though only sales have a column for it.
      id: (row, place) => [row.hsn, row.description, row.rate, place],
      more: () => ({ cess: 0 }),
    }),
  // The `note_type` column does more than show C or D: sumReturnLines knows a table of notes by
  // this key, and then counts `value` once for each note. Without it, a note of 1200 with two
  // rates would total 2400.
  cdnr: ({ cdnr_export: notes }, isSales) =>
    table('party', notes, {
      columns: [
        column('gstin', 'GSTIN', 'code'),
        column('party', 'Name', 'text'),
        column('invoice_number', 'Note No', 'code'),
        ...dateColumns(notes, isSales),
        column('note_type', 'C/D', 'code'),
        PLACE,
        column('value', 'Note Value', 'money', true),
        APPLICABLE,
        RATE,
        TAXABLE,
        column('cess', 'Cess', 'money'),
        ...(isSales
          ? [column('reverse_charge', 'Rev.Chg', 'code'), column('supply_type', 'Supply Type', 'code')]
          : [
              column('reference_number', 'Orig.Inv.No', 'code'),
              column('reference_date', 'Orig.Date', 'date'),
              column('pre_gst', 'Pre GST', 'code'),
            ]),
      ],
      id: (note, place) => [note.invoice_id, note.rate, note.note_type, place],
      // The amounts stand without their sign, since the note's type tells the direction.
      more: ({ value, taxable }) => ({
        value: absoluteAmount(value),
        taxable: absoluteAmount(taxable),
        cess: 0,
        reverse_charge: 'N',
        supply_type: 'Regular B2B',
        pre_gst: 'N',
      }),
    }),
  'hsn-empty': ({ missing_hsn }) =>
    table('product', missing_hsn, {
      columns: [
        column('hsn', 'HSN Code', 'code'),
        column('product', 'Product Name', 'text'),
        column('invoice_number', 'Inv.No.', 'code'),
        column('date', 'Inv.Date', 'date'),
      ],
      id: (line, place) => [line.invoice_id, line.product_id, place],
    }),
  'b2cs-details': ({ lines: all = [] }, isSales) => {
    // Only item lines of bills count, so lines of another invoice type or another line type stay
    // out. The default for `lines` makes this work on a register that came without them.
    const lines = all.filter(
      line =>
        line.invoice_type === billType(isSales) && !isRegistered(line.gstin) && line.line_type === 'ITEM',
    );
    return table('party', lines, {
      columns: [
        column('date', 'Date', 'date'),
        column('invoice_number', 'Inv.No', 'code'),
        column('party', 'Customer Name', 'text'),
        column('city', 'City', 'text'),
        TAXABLE,
        column('cgst_rate', 'CGST%', 'rate'),
        column('cgst', 'CGST', 'money', true),
        column('sgst_rate', 'SGST%', 'rate'),
        column('sgst', 'SGST', 'money', true),
        column('igst_rate', 'IGST%', 'rate'),
        column('igst', 'IGST', 'money', true),
        column('value', 'Net Amt', 'money', true),
      ],
      id: (line, place) => [line.invoice_id, place],
    });
  },
  'b2cs-list': ({ details }, isSales) =>
    table('party', billsWithoutGstin(details, isSales), {
      columns: [
        column('invoice_number', 'Inv.No.', 'code'),
        column('gstin', 'GSTIN No.', 'code'),
        column('party', 'Customer Name', 'text'),
        column('city', 'City', 'text'),
        column('taxable', 'Taxable Amt', 'money', true),
      ],
      // The bill's id is enough without a place, because billsWithoutGstin returns one row for
      // each bill.
      id: bill => [bill.invoice_id],
    }),
  // The filter names the purchase type outright instead of asking `isSales`, as only gstr2 offers
  // this view. Parties without a GSTIN are left out.
  summary: ({ parties }) =>
    table(
      'party',
      parties.filter(({ invoice_type, gstin }) => invoice_type === 'PIN' && gstin),
      {
        columns: [
          column('gstin', 'GSTIN No.', 'code'),
          column('party', 'Supplier Name', 'text'),
          column('invoice_count', 'Inv.Count', 'count', true),
          column('taxable', 'Taxable Amt', 'money', true),
        ],
        // With no place in it, this id relies on the register having one purchase row for each
        // account and GSTIN.
        id: party => [party.account_id, party.gstin],
      },
    ),
};

/**
 * Doesn't check that the view belongs to the type; parseGstReturnSearch narrows that choice
 * beforehand.
 */
export function returnSectionTable(
  type: GstReturnType,
  view: GstReturnView,
  register: ReturnAnswer,
): SectionTable {
  return SECTIONS[view](register, type === 'gstr1');
}

/**
 * Makes one line of each row, in the given order, and passes `jump` and `columns` on as they are.
 */
function table<Row extends object>(
  jump: string,
  rows: readonly Row[],
  { columns, id, more }: TableRule<Row>,
): SectionTable {
  const lines = rows.map((row, place) => {
    // Later spreads win. A received date replaces the raw posting date, and `more` can replace
    // both, as the notes do with `value` and `taxable`.
    const values = new Map<string, ReturnCell>(
      Object.entries({ ...row, ...receivedDate(row), ...more?.(row) }),
    );
    // Bill `b1` at rate 5 in the first row gets the id `b1|5|0`. The place is counted before any
    // search or sort, so these don't change an id. Cells are kept only for the columns, and null
    // or missing values become empty texts. The invoice's id stands beside the cells since no
    // column has it; it is empty for rows such as HSN sums that belong to no single invoice.
    return {
      id: id(row, place).join('|'),
      invoiceId: String(values.get('invoice_id') ?? ''),
      cells: Object.fromEntries(columns.map(({ key }) => [key, values.get(key) ?? ''])),
    };
  });
  return { jump, columns, lines };
}

/**
 * A document of 3 July that came on 9 July keeps 9 July as its posting date. A row that lacks
 * either date adds nothing here.
 */
function receivedDate(row: object) {
  return 'posting_date' in row && 'date' in row
    ? {
        posting_date: distinctReceivedDate({
          date: String(row.date),
          posting_date: String(row.posting_date),
        }),
      }
    : {};
}

/** The columns of dates. Purchases also tell when they came, as soon as one came on another day. */
function dateColumns(documents: readonly { date: string; posting_date: string }[], isSales: boolean) {
  const date = column('date', 'Date', 'date');
  // One document with a receipt on another day is enough to add the column for the whole table.
  // Sales never get it.
  if (isSales || !documents.some(distinctReceivedDate)) return [date];
  // The `screen` mark goes with a column that the portal's CSV must not have. The test on the
  // portal's fixed columns checks that the file lacks it even when a date of receipt is there.
  return [date, { ...column('posting_date', 'Recd.Date', 'date'), screen: true as const }];
}

function applicable(isSales: boolean): ReturnColumn[] {
  return isSales ? [APPLICABLE] : [];
}

function billType(isSales: boolean): string {
  return isSales ? 'SIN' : 'PIN';
}

/**
 * The portal's words for a kind of exempt supply: "Intra-State · Registered" becomes "Intra-State supplies to
 * registered persons".
 */
function exemptDescription(description: string, preposition: 'to' | 'from'): string {
  // A description without the separator leaves `buyers` undefined, and is then worded as
  // unregistered.
  const [place = '', buyers] = description.split(' · ');
  const kind = buyers === 'Registered' ? 'registered' : 'Unregistered';
  return `${place} supplies ${preposition} ${kind} persons`;
}

/**
 * Merges the rates of each bill into one row. The first row met gives every field except
 * `taxable`, which is added up: 1000 at one rate and 0.5 at another make 1000.5.
 */
function billsWithoutGstin(details: readonly ReturnDetail[], isSales: boolean): ReturnDetail[] {
  const bills = new Map<string, ReturnDetail>();
  for (const row of details) {
    // Any text in `gstin` leaves the row out, and so does a type other than the return's own kind
    // of bill, so returns and notes don't lower the amounts.
    if (row.invoice_type !== billType(isSales) || row.gstin) continue;
    // Rounding at each step keeps binary fractions from piling up over many rates.
    const taxable = roundToPaise((bills.get(row.invoice_id)?.taxable ?? 0) + row.taxable);
    // Stores a new object instead of adding to the row, because the rows belong to the register,
    // which other tables and the count of dealers read, too.
    bills.set(row.invoice_id, { ...(bills.get(row.invoice_id) ?? row), taxable });
  }
  // Sorted by compareText, which puts P-9 before P-10, where a plain comparison of characters
  // would turn them round.
  return [...bills.values()].sort((a, b) => compareText(a.invoice_number, b.invoice_number));
}
