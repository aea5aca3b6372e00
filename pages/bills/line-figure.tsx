/*
 * Gives each typed figure of a bill's line one field, with a table that says how the figure is
 * read from the line and how a typed value is written back. LineFigure looks up its entry by
 * column, shows what read returns and hands its parent a function instead of a finished line. The
 * parent applies that function to the line and tax it holds at that time.
 */
import { type BillLine, type BillTax, lineUnits } from '@zarvo/bill-model/bill-line';
import { stageAmount, stagePercent } from '@zarvo/bill-model/discounts';
import {
  setChargeAmount,
  setDiscountAmount,
  setDiscountPercent,
  setLineCases,
  setLineInclusiveRate,
  setLineRate,
  setLineTotal,
  setLineUnits,
} from '@zarvo/bill-model/line-changes';
import { lineGross, lineRate } from '@zarvo/bill-model/line-figures';
import { formatGridPercent, formatGridQuantity } from '~/entry/grid-formats';
import { NumberCell } from '~/entry/number-cell';
import { classNames } from '~/kit/theme/class-names';
import styles from './line-figure.module.css';

export type LineChange = (line: BillLine, tax: BillTax) => BillLine;

interface TypedFigure {
  format?: (value: number) => string;
  read: (line: BillLine, tax: BillTax) => number;
  write: (line: BillLine, value: number, tax: BillTax) => BillLine;
  /** What emptying the field does to the line, where that is more than a 0. */
  clear?: LineChange;
}

/** The figures of a bill's line that are typed, by the column that each stands in. */
const FIGURES = {
  cases: {
    format: formatGridQuantity,
    // A line counted in units shows 0 cases. Typing 0 here puts the line back on units with the
    // quantity it already has, instead of making it a line of no cases.
    read: line => (line.conversion_basis === 'cases' ? line.case_quantity : 0),
    write: (line, cases, tax) =>
      cases > 0 ? setLineCases(line, cases, tax) : setLineUnits(line, line.quantity, tax),
  },
  units: { format: formatGridQuantity, read: lineUnits, write: setLineUnits },
  incl: { read: line => line.included_unit_price, write: setLineInclusiveRate },
  rate: { read: lineRate, write: setLineRate },
  gross: { read: lineGross, write: setLineTotal, clear: (line, tax) => setLineTotal(line, null, tax) },
  disc: { format: formatGridPercent, read: line => stagePercent(line), write: setDiscountPercent },
  discAmt: { read: line => stageAmount(line), write: setDiscountAmount },
  disc2: {
    // The second discount is stage 1, and reading and writing must name the same stage.
    read: line => stageAmount(line, 1),
    write: (line, amount, tax) => setDiscountAmount(line, amount, tax, 1),
  },
  /** The amount of a charge. */
  amount: { read: lineRate, write: setChargeAmount },
} satisfies Record<string, TypedFigure>;

/**
 * The keys stay exact because the table is checked with satisfies; a Record annotation would widen
 * them to string.
 */
export type LineFigureKey = keyof typeof FIGURES;

/**
 * Looks at own keys only, so a column called "toString" isn't taken for a figure.
 */
export function isLineFigure(column: string): column is LineFigureKey {
  return Object.hasOwn(FIGURES, column);
}

const PRICES: ReadonlySet<LineFigureKey> = new Set(['incl', 'rate']);
/**
 * All three show the line's discount error, unless the caller gives a problem of its own.
 */
const DISCOUNTS: ReadonlySet<LineFigureKey> = new Set(['disc', 'discAmt', 'disc2']);

/** From here on a rate is longer than its column is made for. */
const LONG_PRICE = 10_000;

interface LineFigureProps {
  figure: LineFigureKey;
  line: BillLine;
  tax: BillTax;
  label: string;
  onChange: (change: LineChange) => void;
  id?: string;
  inField?: boolean;
  problem?: string;
  className?: string | undefined;
  title?: string | undefined;
}

/** The field for a figure of a bill's line, as it is typed wherever lines are. */
export function LineFigure({ figure, line, tax, onChange, problem, className, ...field }: LineFigureProps) {
  const { format, read, write, clear }: TypedFigure = FIGURES[figure];
  const value = read(line, tax);
  // 10000 is long already, 9999.99 is not; other figures are never marked, however large.
  const isLong = PRICES.has(figure) && value >= LONG_PRICE;
  const isFixed = figure === 'gross' && line.calculation_mode === 'line_total';
  return (
    <NumberCell
      {...field}
      cell={figure}
      format={format}
      disabled={PRICES.has(figure) && line.calculation_mode === 'amount'}
      className={classNames(isFixed && styles.fixed, isLong && styles.long, className)}
      problem={problem || (DISCOUNTS.has(figure) ? line.discount_error : undefined)}
      value={value}
      emptyIsNull
      onValue={value =>
        onChange((before, taxNow) =>
          value === null && clear ? clear(before, taxNow) : write(before, value ?? 0, taxNow),
        )
      }
    />
  );
}
