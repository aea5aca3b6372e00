/*
 * Lays out a small bill as placed text, turns it into the pieces a recogniser would give, and runs
 * the bill reader on them. A test replaces only the parts it is about, and the constants fill in
 * the rest. Lines, figures and sums agree with one another, so a change to one needs the others
 * changed too.
 */
import { gstinCheckCharacter } from '@zarvo/values/gstin';
import { readBill } from '../src/bill/read-bill';
import type { TextPiece } from '../src/text/read-text';
import type { PrintedText } from './draw-bill';
import { typeset } from './typeset';

// A small bill whose every cell a test can say, as its text comes from a photo that was read to the letter.

const SIZE = 12;
const gstin = (start: string) => start + gstinCheckCharacter(start);
export const [SUPPLIER, OTHER, SHOP] = ['36AAACK1234A1Z', '36AAACZ9876B1Z', '36ABCDE1234F1Z'].map(gstin);

/** Cells in columns that begin at the same places, line under line. */
function print(lines: string[][], top: number, places: number[]): PrintedText[] {
  // An empty cell yields no text but keeps its column, so later cells stay in place.
  return lines.flatMap((cells, line) =>
    cells.flatMap((words, cell) =>
      words
        ? [{ x: places[cell] ?? 0, y: top + 24 * line, words, anchor: 'start' as const, size: SIZE }]
        : [],
    ),
  );
}

const PLACES = [30, 80, 330, 410, 490, 590];
export const HEADING = ['Sr', 'Description', 'HSN', 'Qty', 'Rate', 'Amount'];
export const LINES = [
  ['1', 'Urea Neem Coated 45 KG', '31021010', '12', '250.00', '3,000.00'],
  ['2', 'Zinc Sulphate 10 KG', '28332990', '10', '420.50', '4,205.00'],
  ['3', 'Mancozeb 75% WP 1 KG', '38089290', '24', '310.25', '7,446.00'],
  ['4', 'Humic Acid Liquid 1 LTR', '31010099', '30', '180.00', '5,400.00'],
];
/**
 * Quantity and rate of each of `LINES`, in the form that `figuresOf` returns.
 */
export const FIGURES = [
  [12, 250],
  [10, 420.5],
  [24, 310.25],
  [30, 180],
];
/**
 * The four amounts make 20,051.00; 5% of it is 1,002.55, and 0.45 rounds the total to 21,054.00.
 */
export const SUMS = [
  ['', '', '', '', 'Taxable Value', '20,051.00'],
  ['', '', '', '', 'IGST', '1,002.55'],
  ['', '', '', '', 'Round Off', '0.45'],
  ['', '', '', '', 'Grand Total', '21,054.00'],
];

/** Under the last two columns. */
export const atFoot = (...cells: string[]) => ['', '', '', '', ...cells];

export interface TypedBill {
  address?: string;
  /**
   * An empty string leaves the whole line out, whereas leaving the field out gives KA-12.
   */
  number?: string;
  supplier?: string | undefined;
  heading?: string[];
  lines?: string[][];
  sums?: string[][];
  places?: number[];
}

export function photograph(photo: TypedBill): TextPiece[] {
  const { address = '', supplier = SUPPLIER, number = 'KA-12', places = PLACES } = photo;
  const { heading = HEADING, lines = LINES, sums = SUMS } = photo;
  const head = [
    'Kaveri Agro Agencies',
    address,
    `GSTIN: ${supplier}`,
    ...(number ? [`Invoice No: ${number}`] : []),
    `Bill to: ${SHOP}`,
  ];
  // Each text becomes a line of one cell. An empty address prints nothing but still takes up its
  // line.
  const top = head.map(text => [text]);
  return typeset([...print(top, 30, [30]), ...print([heading, ...lines, ...sums], 180, places)]);
}

/**
 * Several photos are read together as one bill.
 */
export function read(...photos: TypedBill[]) {
  return readBill(photos.map(photograph), { shopGstin: SHOP ?? '' });
}

export const figuresOf = ({ lines }: ReturnType<typeof read>) =>
  lines.map(({ printed_quantity, printed_rate }) => [printed_quantity, printed_rate]);
