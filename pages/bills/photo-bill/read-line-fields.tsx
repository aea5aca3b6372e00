/*
 * Lays out the figures of one printed line as a labelled field for each column of the bill screen.
 * readLineColumns settles the columns from the bill's tax, and LineField picks the control for
 * each by its key. An edit goes out through changeEntryLine under the line's id, so nothing is
 * held here. The amount is only shown, with the printed taxable amount beside it where the two are
 * too far apart.
 */
import { type BillColumn, billColumns } from '@zarvo/bill-model/bill-columns';
import { type BillLine, type BillTax, lineUnits } from '@zarvo/bill-model/bill-line';
import { setLineGstRate } from '@zarvo/bill-model/line-changes';
import { lineShownAmount } from '@zarvo/bill-model/line-figures';
import type { ReadLine } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { formatGridQuantity, twoDecimals } from '~/entry/grid-formats';
import { TextCell } from '~/entry/text-cell';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { fieldInputClass } from '~/kit/fields/field';
import { Select } from '~/kit/fields/select';
import { isLineFigure, LineFigure } from '../line-figure';
import { changeEntryLine } from './change-bill';
import type { ReadLinesContext } from './lines-context';
import styles from './read-lines.module.css';

const SHOWN = new Set(['cases', 'disc2']);
const ELSEWHERE = new Set(['item', 'dc']);

/** The columns of the bill screen without the item, which stands over them. */
export function readLineColumns(tax: BillTax): BillColumn[] {
  // The headings in read-lines-table.tsx come from this same list, so a key added to ELSEWHERE
  // loses its heading together with its field.
  return billColumns('PIN', tax, SHOWN, false).filter(({ key }) => !ELSEWHERE.has(key));
}

interface ReadLineFieldsProps {
  read: ReadLine;
  line: BillLine;
  /** The printed line's place, from 1. */
  number: number;
  context: ReadLinesContext;
}

/** The figures, batch and dates of a printed line that has its item. */
export function ReadLineFields(props: ReadLineFieldsProps) {
  return (
    <div className={styles.fields}>
      {readLineColumns(props.context.tax).map(column => (
        <span key={column.key} className={styles.field}>
          <span aria-hidden="true" className={styles.label}>
            {column.title}
          </span>
          <LineField column={column} {...props} />
        </span>
      ))}
    </div>
  );
}

const LABELS: Readonly<Record<string, string>> = { incl: 'Rate including GST', disc2: 'Special discount' };
const MOST_BATCH_LETTERS = 40;

/**
 * Tests the key branch by branch and ends with a date. A new column that no branch takes would
 * therefore be drawn as the expiry date, so it needs a branch of its own above the last return.
 */
function LineField({ column, read, line, number, context }: ReadLineFieldsProps & { column: BillColumn }) {
  const { key, title } = column;
  const { tax, gstRates } = context;
  const id = `read-${key.toLowerCase()}-${line.id}`;
  const label = `${LABELS[key] ?? title}, line ${number}`;
  // Controls pass a function of the line, so an edit builds on the line handed to it and not on
  // the one that this drawing closed over.
  const change = (next: (before: BillLine) => BillLine) => changeEntryLine(line.id, next);

  // Only the control is left out when a case holds one piece or fewer: ReadLineFields still draws
  // the label and its frame.
  if (key === 'cases' && line.pieces_per_case <= 1) return null;
  if (key === 'amount') return <ShownAmount id={id} label={label} read={read} line={line} tax={tax} />;
  if (key === 'gst') {
    return (
      <Select
        id={id}
        data-cell={key}
        aria-label={label}
        options={gstOptions(gstRates, line.gst_rate)}
        value={String(line.gst_rate)}
        onValueChange={rate => change(before => setLineGstRate(before, Number(rate), tax))}
      />
    );
  }
  if (key === 'batch') {
    return (
      <TextCell
        id={id}
        inField
        cell={key}
        label={label}
        placeholder="No batch"
        maxLength={MOST_BATCH_LETTERS}
        capitals
        value={line.batch_number}
        onText={batch_number => change(before => ({ ...before, batch_number }))}
      />
    );
  }
  if (isLineFigure(key)) {
    // The negated test catches zero, a negative figure and NaN alike.
    const isMissing = key === 'units' && !(lineUnits(line) > 0);
    return (
      <LineFigure
        id={id}
        inField
        figure={key}
        line={line}
        tax={tax}
        label={label}
        problem={isMissing ? 'Enter the units.' : ''}
        onChange={next => change(before => next(before, tax))}
      />
    );
  }
  // The one name serves to read the line and to write it back: mfg goes to manufactured, whatever
  // else comes this far to expiry.
  const date = key === 'mfg' ? 'manufactured' : 'expiry';
  return (
    <DateInput
      id={id}
      className={fieldInputClass}
      data-cell={key}
      aria-label={label}
      placeholder=""
      when={key === 'mfg' ? 'free' : 'ahead'}
      value={line[date]}
      onChange={({ target }) => change(before => ({ ...before, [date]: target.value }))}
    />
  );
}

/**
 * The GST rates to choose from, with the line's own: a rate that the books don't post may have been read, or stand with
 * the item.
 */
function gstOptions(rates: readonly number[], own: number) {
  // The Set drops the line's own rate where the books have it too: rates 5, 12 and 18 with an own
  // rate of 12 stay three, and with 3 become 3, 5, 12, 18. The compare function is needed because
  // a plain sort goes by text and would put 12 before 5.
  return [...new Set([...rates, own])]
    .sort((a, b) => a - b)
    .map(rate => ({ value: String(rate), label: `${formatGridQuantity(rate) || '0'}%` }));
}

interface ShownAmountProps {
  id: string;
  label: string;
  read: ReadLine;
  line: BillLine;
  tax: BillTax;
}

/**
 * The tag compares taxable amounts, not the figure that stands after it, which comes from
 * lineShownAmount.
 */
function ShownAmount({ id, label, read, line, tax }: ShownAmountProps) {
  return (
    <output id={id} aria-label={label} className={styles.amount}>
      <ReadTaxableTag printed={read.taxable} taxable={line.taxable_amount} />
      {twoDecimals(lineShownAmount(line, tax))}
    </output>
  );
}

const WORTH_SAYING = 1;

function ReadTaxableTag({ printed, taxable }: { printed: number; taxable: number }) {
  // A printed 1200 against 1200.80 stays quiet, and so does a difference of exactly 1; against
  // 1202 the printed 1200 is shown. A printed amount of 0 gives nothing to compare.
  if (!(printed > 0 && Math.abs(printed - taxable) > WORTH_SAYING)) return null;
  return <span className={styles.printedAmount}>bill {twoDecimals(printed)}</span>;
}
