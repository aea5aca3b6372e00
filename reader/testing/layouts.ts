/*
 * Describes printed bills as data: a layout holds the measures of its table and a list of columns,
 * and a column holds functions that turn a billed line, or the whole bill, into the words of a
 * cell. Small makers build the columns that many layouts share, with width, title and way of
 * writing money as parameters, and the rest are written out in place. Amounts come in as whole
 * paise and become rupees only in the cells. `termsOf` reads a layout's titles and name back to
 * tell which terms a bill for it can have, so those words matter beyond their looks.
 */
import type { BilledLine, SupplierBill } from './supplier-bill';

// How bills are printed in the trade: which columns, in which words, and where the sums stand.

export interface PrintedColumn {
  /**
   * Printed at the head, and also searched by `termsOf`: a discount column has to begin with "Dis"
   * or "D%", and a column of free goods with "Free".
   */
  title: string;
  /** Of the table's width. */
  width: number;
  /**
   * `index` counts from 0 within the bill. The text may hold a line break, as the cell with a unit
   * under its quantity does, and is empty where there is nothing to show.
   */
  print(line: BilledLine, bill: SupplierBill, index: number): string;
  /**
   * Set for words and codes such as names, packs, units and HSN codes, and left out for amounts,
   * quantities and serial numbers.
   */
  isText?: boolean;
  /** What stands under the column. */
  sum?(bill: SupplierBill): string;
}

export interface Layout {
  /**
   * More than a label: `termsOf` looks for "free" in it, in small letters, so a new name can
   * change which bills the layout is said to suit.
   */
  name: string;
  font: string;
  size: number;
  /** Of the paper, in the units that a letter page has 794 of. */
  pageWidth: number;
  ruled: boolean;
  /** Lines of the table are this many lines of text apart. */
  spacing: number;
  columns: PrintedColumn[];
  /** Cells of fewer lines stand in the middle of their rows, from top to bottom. */
  isCentred?: boolean;
  /** What the lines have taken off stands below them once more. */
  sumsUpDiscounts?: boolean;
  /** Charges and taxes stand in the last column, as in ledgers, or in a block of their own. */
  sums: 'in the column' | 'beside';
  /** A second table of taxable values and taxes by HSN code under the first. */
  taxTable?: boolean;
  /** Printed under the name. */
  under?(line: BilledLine): string;
}

/**
 * Groups digits the Indian way and keeps two decimals: 12345678 paise become 1,23,456.78.
 */
export function money(paise: number): string {
  return (paise / 100).toLocaleString('en-IN', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
}

/**
 * The same amount without grouping, 123456.78, for layouts that print bare figures. It can stand
 * in for `money` wherever a maker takes `write`.
 */
const plain = (paise: number) => (paise / 100).toFixed(2);
/**
 * Cuts by position, so it needs YYYY-MM exactly: 2027-04 gives 04/27, while a date with a day
 * would carry the day along.
 */
const month = (text: string) => `${text.slice(5)}/${text.slice(2, 4)}`;
/**
 * CGST and SGST are equal halves. `billedLine` makes the tax an even number of paise, so a half is
 * whole and the two printed halves add up to the tax.
 */
const half = (line: BilledLine) => line.tax / 2;

/**
 * Layouts that want another title or width spread this into a new object, which leaves the shared
 * one as it is.
 */
const serial: PrintedColumn = { title: 'Sl', width: 0.04, print: (_, __, index) => String(index + 1) };
const name = (width: number, title = 'Description of Goods'): PrintedColumn => ({
  title,
  width,
  isText: true,
  // Name and pack share one cell, as in "Urea Neem Coated 45 KG". Layouts with a pack column of
  // their own print `line.name` alone instead of using this maker.
  print: line => `${line.name} ${line.pack}`,
});
const hsn = (width = 0.09, title = 'HSN/SAC'): PrintedColumn => ({
  title,
  width,
  isText: true,
  print: line => line.hsn,
});
const quantity = (width = 0.07, title = 'Qty'): PrintedColumn => ({
  title,
  width,
  // Prints no needless decimals: 12 stays 12, and a quarter shows as 2.25.
  print: line => String(line.quantity),
});
/**
 * `write` is a parameter because some layouts print amounts without grouping. The rate is the one
 * before discount and tax.
 */
const rate = (width = 0.1, title = 'Rate', write = money): PrintedColumn => ({
  title,
  width,
  print: line => write(line.rate),
});
const discount = (title = 'Disc %', width = 0.07): PrintedColumn => ({
  title,
  width,
  // A line without discount leaves its cell empty rather than showing 0.
  print: line => (line.discountPercent ? String(line.discountPercent) : ''),
});
const taxable = (title = 'Taxable Value', width = 0.13, write = money): PrintedColumn => ({
  title,
  width,
  print: line => write(line.taxable),
  // Uses the same `write` as the cells above it, so the sum matches them in form. It is the bill's
  // taxable value, before tax, freight and rounding, even where the column is titled "Amount".
  sum: bill => write(bill.taxable),
});
const gst = (title = 'GST %', width = 0.07): PrintedColumn => ({
  title,
  width,
  // The sign stands in the cell as well as in the title. Columns written out in place with
  // `String(line.gstRate)` print the bare number.
  print: line => `${line.gstRate}%`,
});

export const LAYOUTS: Layout[] = [
  {
    name: 'ruled, with taxable values',
    font: 'DejaVu Sans',
    size: 10,
    pageWidth: 794,
    ruled: true,
    spacing: 1.7,
    sums: 'beside',
    columns: [serial, name(0.32), hsn(), quantity(), rate(), discount(), taxable(), gst()],
  },
  {
    name: 'sums in the column, tax by HSN below',
    font: 'DejaVu Sans Condensed',
    size: 11,
    pageWidth: 794,
    ruled: true,
    spacing: 1.5,
    sums: 'in the column',
    taxTable: true,
    columns: [
      { ...serial, title: 'Sl No.', width: 0.06 },
      name(0.36),
      hsn(0.1),
      { title: 'Quantity', width: 0.11, print: line => `${line.quantity} ${line.unit}` },
      rate(0.1),
      { title: 'per', width: 0.05, isText: true, print: line => line.unit },
      discount('Disc. %'),
      taxable('Amount', 0.14),
    ],
  },
  {
    name: 'columns of tax',
    font: 'DejaVu Sans Condensed',
    size: 8.5,
    pageWidth: 794,
    ruled: true,
    spacing: 1.9,
    sums: 'beside',
    columns: [
      { ...serial, title: 'S.No' },
      name(0.25, 'Product'),
      hsn(0.08, 'HSN'),
      quantity(0.05),
      rate(0.08),
      { title: 'Amount', width: 0.1, print: line => money(line.gross) },
      { title: 'Disc', width: 0.07, print: line => money(line.gross - line.taxable) },
      taxable('Taxable', 0.1),
      { title: 'GST%', width: 0.05, print: line => String(line.gstRate) },
      { title: 'GST Amt', width: 0.08, print: line => money(line.tax), sum: bill => money(bill.tax) },
      {
        title: 'Total',
        width: 0.1,
        // What the line costs with tax: 10000 paise taxable at 18% have 1800 of tax and print as
        // 118.00.
        print: line => money(line.taxable + line.tax),
        // Taxable values and taxes alone. Freight and rounding are left out, so this may differ
        // from the bill's `net`.
        sum: bill => money(bill.taxable + bill.tax),
      },
    ],
  },
  {
    name: 'no lines, batches and expiry',
    font: 'DejaVu Sans Mono',
    size: 8.5,
    pageWidth: 794,
    ruled: false,
    spacing: 1.6,
    sums: 'beside',
    columns: [
      { ...serial, title: 'No' },
      { title: 'Item Name', width: 0.28, isText: true, print: line => line.name.toUpperCase() },
      { title: 'Pack', width: 0.08, isText: true, print: line => line.pack },
      hsn(0.1, 'HSN'),
      { title: 'Batch', width: 0.1, isText: true, print: line => line.batch },
      { title: 'Exp', width: 0.07, isText: true, print: line => month(line.expiry) },
      quantity(0.07),
      rate(0.1, 'Rate', plain),
      { title: 'GST', width: 0.05, print: line => String(line.gstRate) },
      taxable('Amount', 0.11, plain),
    ],
  },
  {
    name: 'batch under the name, halves of the tax',
    font: 'DejaVu Serif',
    size: 9,
    pageWidth: 794,
    ruled: true,
    spacing: 2.6,
    sums: 'beside',
    // Gives details that have no column here, such as "Batch: KL1234  Mfg: 04/25  Exp: 09/27". The
    // second line of text needs room, hence the wide `spacing`.
    under: line => `Batch: ${line.batch}  Mfg: ${month(line.made)}  Exp: ${month(line.expiry)}`,
    columns: [
      serial,
      name(0.31, 'Particulars'),
      hsn(0.1, 'HSN Code'),
      quantity(0.06),
      { title: 'Unit', width: 0.06, isText: true, print: line => line.unit },
      rate(0.09),
      discount('Disc%', 0.06),
      taxable('Taxable Value', 0.12),
      { title: 'CGST', width: 0.08, print: line => money(half(line)), sum: bill => money(bill.tax / 2) },
      { title: 'SGST', width: 0.08, print: line => money(half(line)), sum: bill => money(bill.tax / 2) },
    ],
  },
  {
    name: 'list prices, free goods and a rate with tax',
    font: 'DejaVu Sans Condensed',
    size: 8.5,
    pageWidth: 794,
    ruled: true,
    spacing: 1.8,
    sums: 'beside',
    columns: [
      { ...serial, title: 'Sr.' },
      name(0.25, 'Product Name'),
      hsn(0.08, 'HSN'),
      { title: 'MRP', width: 0.08, print: line => money(Math.round(line.rate * 1.4)) },
      quantity(0.06),
      { title: 'Free', width: 0.04, print: line => String(line.free || '') },
      { title: 'Rate Incl. Tax', width: 0.1, print: line => money((line.rate * (100 + line.gstRate)) / 100) },
      rate(0.08),
      discount('Disc%', 0.06),
      { title: 'GST%', width: 0.05, print: line => String(line.gstRate) },
      taxable('Amount', 0.12),
    ],
  },
  {
    name: 'rate and amount of each tax',
    font: 'DejaVu Sans Condensed',
    size: 8,
    pageWidth: 794,
    ruled: true,
    spacing: 2,
    sums: 'beside',
    columns: [
      { ...serial, title: '#' },
      name(0.24, 'Item Description'),
      hsn(0.08, 'HSN'),
      quantity(0.06),
      { title: 'UOM', width: 0.05, isText: true, print: line => line.unit },
      rate(0.08, 'Unit Price'),
      { title: 'Discount', width: 0.08, print: line => money(line.gross - line.taxable) },
      taxable('Taxable Value', 0.11),
      { title: 'CGST %', width: 0.05, print: line => String(line.gstRate / 2) },
      { title: 'CGST Amt', width: 0.08, print: line => money(half(line)), sum: bill => money(bill.tax / 2) },
      { title: 'SGST %', width: 0.05, print: line => String(line.gstRate / 2) },
      { title: 'SGST Amt', width: 0.08, print: line => money(half(line)), sum: bill => money(bill.tax / 2) },
    ],
  },
  {
    name: 'free goods and discounts summed up',
    font: 'DejaVu Sans Condensed',
    size: 8,
    pageWidth: 794,
    ruled: true,
    spacing: 1.9,
    sums: 'beside',
    sumsUpDiscounts: true,
    columns: [
      quantity(0.05),
      { title: 'Free', width: 0.04, print: line => String(line.free || '') },
      { title: 'Pack', width: 0.07, isText: true, print: line => line.pack },
      { title: 'Product', width: 0.2, isText: true, print: line => line.name },
      { title: 'Batch', width: 0.08, isText: true, print: line => line.batch },
      { title: 'Exp', width: 0.06, isText: true, print: line => month(line.expiry) },
      hsn(0.09, 'HSN'),
      { title: 'MRP', width: 0.08, print: line => money(Math.round(line.rate * 1.4)) },
      rate(0.08),
      discount('Dis %', 0.05),
      { title: 'SGST', width: 0.05, print: line => (line.gstRate / 2).toFixed(2) },
      { title: 'CGST', width: 0.05, print: line => (line.gstRate / 2).toFixed(2) },
      taxable('Amount', 0.1),
    ],
  },
  {
    name: 'centred cells, units under quantities',
    font: 'DejaVu Sans',
    size: 10,
    pageWidth: 794,
    ruled: false,
    spacing: 2.8,
    isCentred: true,
    sums: 'beside',
    columns: [
      { ...serial, title: '#' },
      name(0.24, 'Item & Description'),
      hsn(0.12),
      {
        title: 'Qty',
        width: 0.1,
        // A quantity of 12.5 with 2 free in KG prints "12.50+2" with "KG" on the line below. With
        // nothing free, the plus sign is left out too. Its two lines are what the other cells are
        // centred against.
        print: line => `${line.quantity.toFixed(2)}${line.free ? `+${line.free}` : ''}\n${line.unit}`,
      },
      rate(0.14),
      gst('GST %', 0.08),
      taxable('Amount', 0.2),
    ],
  },
  {
    name: 'numbers of pieces, free goods under the names',
    font: 'DejaVu Sans Condensed',
    size: 9,
    pageWidth: 794,
    ruled: true,
    spacing: 2.2,
    sums: 'beside',
    // Free goods have no column here, so `termsOf` can learn of them only from the word "free" in
    // the layout's name. A line without free goods shows its HSN code alone.
    under: line => (line.free ? `HSN: ${line.hsn}  Free: ${line.free}` : `HSN: ${line.hsn}`),
    columns: [
      { ...serial, title: 'Sr.' },
      name(0.3, 'Particulars'),
      { title: 'Cases', width: 0.07, print: line => String(Math.ceil(line.quantity / 10)) },
      quantity(0.07, 'Nos'),
      { title: 'Per', width: 0.05, isText: true, print: line => line.unit },
      rate(0.11, 'Basic Rate'),
      discount('D%', 0.06),
      taxable('Amount', 0.12),
      { title: 'GST Amt', width: 0.09, print: line => money(line.tax), sum: bill => money(bill.tax) },
      { title: 'Total', width: 0.09, print: line => money(line.taxable + line.tax) },
    ],
  },
  {
    name: 'till roll',
    font: 'DejaVu Sans Mono',
    size: 13,
    pageWidth: 480,
    ruled: false,
    spacing: 2.6,
    sums: 'in the column',
    // The narrow roll has no columns for HSN code and tax rate, so both go under the item's name.
    under: line => `HSN ${line.hsn}  GST ${line.gstRate}%`,
    columns: [name(0.5, 'Item'), quantity(0.12), rate(0.17, 'Rate', plain), taxable('Amount', 0.21, plain)],
  },
];

/** What a bill can have so that this layout tells it. */
export function termsOf({ name, columns }: Layout): { discounts: boolean; free: boolean } {
  // Tests titles from their first letter and minds capitals. "Disc. %", "Dis %" and "D%" count as
  // discounts, whereas "Description of Goods" doesn't, as it goes on with "es".
  const has = (title: RegExp) => columns.some(column => title.test(column.title));
  // The result has the same two fields as the options of `makeSupplierBill`. Free goods count if a
  // column's title begins with "Free" or if the layout's name mentions them, since they may be
  // printed under the names instead.
  return { discounts: has(/^D(is|%)/), free: has(/^Free/) || /free/.test(name) };
}
