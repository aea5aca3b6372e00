/*
 * Lays out the e-invoice lines as columns for the grid and for paper, and builds the printed
 * report from the rows that are handed in. Small helpers make each column from a field name and
 * some defaults, which the entry can replace. The keys of the table matter elsewhere, too: the
 * screen reads the taxable total by its key.
 */
import { formatDate } from '@zarvo/values/format';
import { formatCount, formatFixedAmount } from '~/kit/figures/formats';
import type { ColumnTable, FigureColumn, TextColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isOwnLine } from '~/kit/report/report-view';
import { countBills, type EinvoiceLine } from './model';
import styles from './screen.module.css';

type TextOf = 'gstin' | 'invoice_number' | 'buyer' | 'pincode' | 'state_name' | 'product' | 'hsn';

/**
 * The extras are spread last, so an entry can replace even the text or the paper. The paper is
 * replaced as a whole and not merged: an entry that brings its own paper title has to repeat the
 * kind to keep it.
 */
function text(
  title: string,
  field: TextOf,
  width: string,
  more: Partial<TextColumn<EinvoiceLine>> = {},
): TextColumn<EinvoiceLine> {
  return { title, width, text: line => line[field], paper: { kind: 'code' }, ...more };
}

/** A column of what the portal can't do without: it stands out until the party has it. */
function needed(title: string, field: 'pincode' | 'state_name', width: string, paper: object) {
  // Just the cell says "missing"; the text of the column stays the bare value of the field.
  const cell = (line: EinvoiceLine) => line[field] || <strong>missing</strong>;
  return text(title, field, width, { cell, paper });
}

/**
 * Figures are shown as amounts unless the entry has its own format, as the rate does: 5 stays 5
 * and doesn't become 5.00.
 */
function figure(
  title: string,
  field: 'gst_rate' | 'taxable' | 'net',
  more: Partial<FigureColumn<EinvoiceLine>> = {},
): FigureColumn<EinvoiceLine> {
  return { title, figure: line => line[field], format: formatFixedAmount, ...more };
}

/**
 * The date names the buyer as its field because the helper wants one of the text fields; its own
 * text function replaces that and gives the date. The rate is kept out of the sums, since adding 5
 * % and 18 % to 23 would mean nothing.
 */
export const einvoiceColumns: ColumnTable<EinvoiceLine> = {
  gstin: text('GSTIN', 'gstin', '10rem', { paper: { title: 'G S T I N', kind: 'code' } }),
  invoice: text('Inv. no.', 'invoice_number', '6rem', {
    phone: 'main',
    cellClass: () => styles.number,
    paper: { title: 'Inv.No', kind: 'code' },
  }),
  buyer: text('Customer', 'buyer', 'minmax(10rem, 1fr)', {
    fill: true,
    paper: { title: 'Cust.Name', minEm: 10 },
  }),
  pincode: needed('Pincode', 'pincode', '4.5rem', { kind: 'code' }),
  date: text('Date', 'buyer', '5.75rem', { text: ({ date }) => formatDate(date) }),
  state: needed('Place of supply', 'state_name', '8.25rem', {
    title: 'Place of Supply',
    minEm: 6,
    maxEm: 10,
  }),
  product: text('Product', 'product', 'minmax(9rem, 1fr)', { paper: { exportOnly: true } }),
  hsn: text('HSN', 'hsn', '5.25rem', { paper: { kind: 'code', exportOnly: true } }),
  rate: figure('Rate %', 'gst_rate', {
    width: '4rem',
    format: String,
    summed: false,
    paper: { title: 'Rate%' },
  }),
  taxable: figure('Tax. value', 'taxable', { width: '6.75rem', paper: { title: 'Tax.Value' } }),
  net: figure('Item total', 'net', {
    width: '6.75rem',
    phone: 'main',
    paper: { title: 'Item Total', exportOnly: true },
  }),
};

export function einvoicePaper(
  { rows, total, marked, find }: PrintedList<EinvoiceLine>,
  start: string,
  end: string,
): ReportPaper {
  // The bills are counted from the printed rows that are lines of the list, each bill once: two
  // lines of one bill and one of another give "No.Bills : 2".
  return {
    title: 'GST - E-INVOICE',
    lines: [{ label: dateRangeLine(start, end), value: marked }],
    choices: [find],
    totals: [{ ...total, label: `No.Bills : ${formatCount(countBills(rows.filter(isOwnLine)))}` }],
  };
}
