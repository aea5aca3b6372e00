import type { BillType } from '@zarvo/native-contract/books/document-fields';
import {
  type BillLine,
  type BillTax,
  isBlankLine,
  isChargeLine,
  isInwardType,
  isReturnType,
} from './bill-line';
import { hasBatchDetails, hasTypedReturnBatch } from './line-batches';

export interface BillColumn {
  key: string;
  title: string;
  /** A track of the grid. */
  width: string;
  /** What a usual text needs with its padding, before others get more than theirs. */
  usualRem?: number;
  /** Mostly empty. */
  seldom?: boolean;
  /** Nobody types into it, and the line below the grid tells it, too. */
  told?: boolean;
  numeric?: boolean;
  help?: string;
  /** On phones it moves to the end. */
  phoneLate?: boolean;
}

/** The columns that a user can show or hide, in the order they are offered. */
export const OPTIONAL_BILL_COLUMNS = [
  { key: 'code', title: 'Code' },
  { key: 'cases', title: 'Cases' },
  { key: 'disc2', title: 'Special discount' },
  { key: 'godown', title: 'Godown' },
  { key: 'stock', title: 'Stock on hand' },
  { key: 'mrp', title: 'MRP' },
  { key: 'agreed', title: 'Agreed rate' },
  { key: 'delivery', title: 'Supplier D.C. no.' },
] as const;

/** What each column is content with where a window is too narrow for them all. */
const IN_NARROW_WINDOWS: Readonly<Record<string, Pick<BillColumn, 'usualRem' | 'seldom' | 'told'>>> = {
  code: { usualRem: 4.5, told: true },
  // The pack size stands at the end of the name.
  item: { usualRem: 18 },
  ref: { usualRem: 12 },
  godown: { usualRem: 5.5 },
  stock: { usualRem: 2.7, told: true },
  mrp: { usualRem: 3.98 },
  cases: { usualRem: 2.6 },
  units: { usualRem: 2.75 },
  incl: { usualRem: 3.98 },
  rate: { usualRem: 3.98 },
  gross: { usualRem: 5.12 },
  disc: { usualRem: 2.95, seldom: true },
  discAmt: { usualRem: 3.7, seldom: true },
  disc2: { usualRem: 3.25, seldom: true },
  amount: { usualRem: 5.3 },
  gst: { usualRem: 2.9 },
  batch: { usualRem: 4.7 },
  mfg: { usualRem: 5.35 },
  exp: { usualRem: 4.7 },
  dc: { usualRem: 3.5 },
  agreed: { usualRem: 3.98 },
  delivery: { usualRem: 4.5 },
};

export function defaultBillColumns(docType: BillType): string[] {
  return ['code', 'godown', 'cases', isInwardType(docType) ? 'disc2' : 'stock'];
}

export function billColumns(
  docType: BillType,
  tax: BillTax,
  shown: ReadonlySet<string>,
  godowns: boolean,
): BillColumn[] {
  const isPurchase = docType === 'PIN';
  const isSale = docType === 'SIN';
  const isReturn = isReturnType(docType);
  const beforeGst = tax.hasGstin;
  const columns: (BillColumn | false)[] = [
    shown.has('code') && { key: 'code', title: 'Code', width: '5.5rem', phoneLate: true },
    // Names and figures that belong together stay near each other on a wide window.
    { key: 'item', title: 'Item', width: `minmax(${isSale ? 12 : 13}rem,28rem)` },
    isReturn && { key: 'ref', title: 'Original bill', width: '19rem' },
    godowns &&
      shown.has('godown') && {
        key: 'godown',
        title: 'Godown',
        width: '8rem',
        help: 'The godown the goods leave or enter; leave it empty for stock in no godown.',
      },
    shown.has('stock') && figure('stock', 'Stock', '4rem'),
    shown.has('mrp') && figure('mrp', 'MRP', '4.5rem'),
    shown.has('cases') && figure('cases', 'Cases', '3.5rem'),
    figure('units', 'Units', '4.5rem'),
    beforeGst &&
      figure(
        'incl',
        'Incl. rate',
        '5.5rem',
        'Rate including GST; the rate before GST is worked out from it.',
      ),
    beforeGst
      ? figure('rate', 'Rate', '5.5rem', 'Rate before GST')
      : figure('rate', 'Rate incl.', '5.5rem', 'Rate including GST'),
    {
      ...figure(
        'gross',
        'Gross',
        '6.5rem',
        'Units × rate. Type a total to fix the line amount; clear it to go back to units × rate.',
      ),
      ...(isSale && { usualRem: 5.3 }),
    },
    figure(
      'disc',
      'Disc. %',
      '4rem',
      'Discount percent; the amount follows. Kept when the units or rate change.',
    ),
    {
      ...figure(
        'discAmt',
        'Disc. amt',
        '5rem',
        'Discount amount; the percent follows. Kept when the units or rate change.',
      ),
      // Suppliers take off thousands, and so does a shop for its dealers.
      ...(isPurchase && { usualRem: 3.98 }),
      ...(isSale && { usualRem: 4.5 }),
    },
    shown.has('disc2') &&
      figure(
        'disc2',
        'Sp. disc',
        '5rem',
        'Special discount, an amount taken after the first; F4 gives it as a percent, and a third discount.',
      ),
    figure('amount', beforeGst ? 'Taxable' : 'Amount', '6.5rem'),
    figure('gst', tax.isIgst ? 'IGST %' : 'GST %', '3.5rem'),
    { key: 'batch', title: 'Batch', width: isPurchase || isReturn ? '6rem' : '7.5rem' },
    isPurchase && { key: 'mfg', title: 'Mfg.', width: '6.25rem' },
    { key: 'exp', title: 'Exp.', width: '6.25rem', ...(isPurchase && { usualRem: 5.35 }) },
    isPurchase && { key: 'dc', title: 'D.C.', width: '4.5rem' },
    shown.has('agreed') &&
      figure('agreed', 'Agreed', '5rem', 'Agreed rate including GST, for rate-difference statements.'),
    isPurchase && shown.has('delivery') && { key: 'delivery', title: 'Supp. D.C.', width: '5.5rem' },
  ];
  return columns
    .filter(column => column !== false)
    .map(column => ({ ...IN_NARROW_WINDOWS[column.key], ...column }));
}

/** A column of figures. */
export function figure(key: string, title: string, width: string, help?: string): BillColumn {
  return { key, title, width, numeric: true, ...(help && { help }) };
}

/** The cells that Enter visits on a line, in order. */
export function lineCellOrder(
  line: BillLine,
  docType: BillType,
  columns: readonly BillColumn[],
  chooseGodown: boolean,
  batchCopy: boolean,
): string[] {
  // In a multi-book sale this cell tells on which of the bills a charge goes; in others it isn't there.
  if (isChargeLine(line)) return line.category_id ? ['item', 'amount'] : ['item', 'amount', 'batch'];
  if (isBlankLine(line)) return ['item'];

  const isPurchase = docType === 'PIN';
  const asksOriginal = isReturnType(docType) && line.ref_invoices.length > 1 && !line.original_invoice_number;
  const asksBatch = isPurchase || (line.batches.length > 1 && !line.batch_id);
  const asksDates = isPurchase ? hasBatchDetails(line) : hasTypedReturnBatch(line, docType);
  const cells = [
    'item',
    asksOriginal && 'ref',
    chooseGodown && 'godown',
    !batchCopy && line.pieces_per_case > 1 && 'cases',
    line.calculation_mode !== 'amount' && 'units',
    ...(batchCopy
      ? [!line.unit_price && 'rate']
      : ['incl', 'rate', isPurchase && 'gross', 'disc', 'discAmt', 'disc2']),
    asksBatch && 'batch',
    ...(asksDates ? ['mfg', 'exp'] : []),
  ];
  return cells.filter(
    (cell): cell is string => cell !== false && columns.some(column => column.key === cell),
  );
}
