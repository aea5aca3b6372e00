/*
 * Works out which columns the grid of a note shows and which of their cells the Enter key stops
 * at. What the lines already hold comes from one function as a list of keys, and the grid joins it
 * with the user's own choice, so a figure on a line keeps its column even when the user hid it.
 * The cells for Enter are then picked from the finished columns, line by line, because the kind of
 * a line and its amount decide what is left to type.
 */
import type { NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { type BillColumn, figure } from './bill-columns';
import { isNoteType } from './document-types';
import { isPlainAmountLine } from './note';

/** The columns that a user can show or hide, in the order they are offered. */
export const NOTE_OPTIONAL_COLUMNS = [
  { key: 'refNo', title: 'Original bill' },
  { key: 'account', title: 'Line account' },
  { key: 'narration', title: 'Narration' },
  { key: 'qty', title: 'Reference quantity' },
  { key: 'price', title: 'Price difference' },
  { key: 'disc', title: 'Discount' },
] as const;

/**
 * Tells by truthiness whether a line uses a column, so 0 and empty text count as unused and a
 * negative figure as used. The date of the original bill counts under refNo too, because that one
 * key brings both the number and the date column. The three taxes are here though no user can pick
 * them.
 */
const FILLS: Readonly<Record<string, (line: NoteLine) => unknown>> = {
  refNo: line => line.original_invoice_number || line.original_invoice_date,
  account: line => line.account,
  narration: line => line.description,
  qty: line => line.quantity,
  price: line => line.price,
  disc: line => line.discount_amount,
  cgst: line => line.cgst_amount,
  sgst: line => line.sgst_amount,
  igst: line => line.igst_amount,
};

/** The columns that some line fills, of those that needn't be there. */
export function filledNoteColumns(lines: readonly NoteLine[]): string[] {
  return Object.keys(FILLS).filter(key => lines.some(line => FILLS[key]?.(line)));
}

/** `shown`: what the user wants to see beside the columns that are `filled`. */
export function noteGridColumns(
  type: string,
  isIgst: boolean,
  shown: ReadonlySet<string>,
  filled: readonly string[],
): BillColumn[] {
  const has = (key: string) => shown.has(key) || filled.includes(key);
  // Without IGST, cgst and sgst pass the comparison and igst does not; with IGST it is the other
  // way round. A tax that some line holds is shown in both cases.
  const hasTax = (tax: string) => (tax === 'igst') === isIgst || filled.includes(tax);
  const hasOriginal = isNoteType(type) || has('refNo');
  // The array gives the order on screen; a column that isn't wanted leaves false in its place,
  // which the filter at the end takes out.
  const columns: (BillColumn | false)[] = [
    { key: 'name', title: type === 'OPN' ? 'Expense' : 'Description', width: 'minmax(9rem,1fr)' },
    {
      key: 'kind',
      title: 'Kind',
      width: '6.5rem',
      help: 'Adjustment (or Expense) carries GST; Add + GST is a taxable charge; Add and Less are plain amounts.',
    },
    { key: 'hsn', title: 'HSN', width: '5.5rem' },
    hasOriginal && {
      key: 'refNo',
      title: 'Orig. bill',
      width: '7rem',
      help: 'Number of the bill this note corrects',
    },
    hasOriginal && { key: 'refDate', title: 'Bill date', width: '8rem' },
    has('qty') &&
      figure('qty', 'Ref. qty', '4.5rem', 'Quantity the price difference applies to; no stock moves.'),
    has('price') && figure('price', 'Price diff.', '5.5rem'),
    figure('gst', isIgst ? 'IGST %' : 'GST %', '3.75rem'),
    has('disc') && figure('disc', 'Discount', '5.5rem'),
    figure(
      'taxable',
      'Before GST',
      '6.5rem',
      'Amount before GST. Leave it empty and type the Total to work it out from the amount including GST.',
    ),
    hasTax('cgst') && figure('cgst', 'CGST', '5rem'),
    hasTax('sgst') && figure('sgst', 'SGST', '5rem'),
    hasTax('igst') && figure('igst', 'IGST', '5.5rem'),
    figure('total', 'Total', '7rem', 'Amount including GST'),
    has('account') && {
      key: 'account',
      title: 'Line a/c',
      width: '10rem',
      help: 'Posts this line to another account instead of the note’s account.',
    },
    has('narration') && { key: 'narration', title: 'Narration', width: '10rem' },
  ];
  return columns.filter(column => column !== false);
}

const TAXES = ['cgst', 'sgst', 'igst'];
const TAXED_ONLY = ['gst', 'disc'];

/** The cells that Enter visits on a line: taxes follow from the rate, and a total from the amount before GST. */
export function noteEnterCells(line: NoteLine, columns: readonly BillColumn[]): string[] {
  // The total is visited only while the taxable amount is 0: after 100 has been typed there, Enter
  // goes past it. Rate and discount are left out on plain amounts.
  return columns
    .map(({ key }) => key)
    .filter(
      key =>
        !TAXES.includes(key) &&
        !(TAXED_ONLY.includes(key) && isPlainAmountLine(line)) &&
        !(key === 'total' && line.taxable_amount !== 0),
    );
}
