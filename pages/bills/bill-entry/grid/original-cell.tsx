/*
 * Renders a return line's reference to its earlier bill in one of two forms: a select over the
 * bills listed in ref_invoices, or inputs for a typed number and date. Which form shows is not
 * kept as state here; isTyped works it out from the line on each render. Every choice or keystroke
 * goes through sheet.updateLine, and the changed line then decides the form. Both forms mark their
 * controls as cell "ref", so goTo can find the cell after one replaces the other.
 */
import type { BillLine } from '@zarvo/bill-model/bill-line';
import { chooseOriginalBill, setTypedOriginal, TYPED_ORIGINAL_KEY } from '@zarvo/bill-model/original-bills';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { batchLabel } from '@zarvo/values/batch-dates';
import { formatDate } from '@zarvo/values/format';
import { GRID_CELL_CLASS, GRID_SELECT_CLASS } from '~/entry/grid-cells';
import { TextCell } from '~/entry/text-cell';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { formatFixedAmount } from '~/kit/figures/formats';
import { type CellProps, cellLabel } from './cells';
import styles from './cells.module.css';
import { quantityText } from './figure-cells';

/**
 * The cell for the earlier bill that goods come back from: one of the party's, or another one typed by number and date.
 */
export function OriginalCell(props: CellProps) {
  const { line, settings } = props;
  const { sheet, goTo } = settings;
  if (isTyped(line)) return <TypedOriginal {...props} />;
  const choose = (key: string) => {
    // The empty key of "Choose…" takes this path too, so it clears a choice through the same call
    // that makes one.
    if (key !== TYPED_ORIGINAL_KEY)
      return sheet.updateLine(line.id, (before, tax) => chooseOriginalBill(before, key, tax));
    sheet.updateLine(line.id, before => setTypedOriginal(before, '', ''));
    // The select that had the focus gives way to the inputs, so the cursor is sent to the cell
    // again.
    goTo(line.id, 'ref');
  };
  return (
    <select
      data-cell="ref"
      aria-label={cellLabel(props)}
      className={GRID_SELECT_CLASS}
      value={line.ref_key}
      onChange={({ target }) => choose(target.value)}
    >
      <option value="">Choose…</option>
      {line.ref_invoices.map(original => (
        <option key={original.key} value={original.key}>
          {originalText(original)}
        </option>
      ))}
      <option value={TYPED_ORIGINAL_KEY}>Type another bill…</option>
    </select>
  );
}

function isTyped({ ref_key, ref_invoices, original_invoice_number }: BillLine): boolean {
  // Without listed bills a select would offer nothing to pick, so typing is the only way.
  if (ref_key === TYPED_ORIGINAL_KEY || !ref_invoices.length) return true;
  // A number without a key, such as "A45" with ref_key empty, would be hidden behind "Choose…" in
  // the select.
  return !ref_key && original_invoice_number !== '';
}

function TypedOriginal(props: CellProps) {
  const { line, settings } = props;
  const { sheet, goTo } = settings;
  const { original_invoice_number: billNumber, original_invoice_date: date } = line;
  const label = cellLabel(props);
  const showList = () => {
    sheet.updateLine(line.id, (before, tax) => chooseOriginalBill(before, '', tax));
    goTo(line.id, 'ref');
  };
  // Each input replaces its own half and takes the other from the line that updateLine passes in,
  // not from the rendered one.
  return (
    <span className={styles.pair}>
      <TextCell
        cell="ref"
        label={`${label}, number`}
        placeholder="Bill no."
        capitals
        value={billNumber}
        onText={text =>
          sheet.updateLine(line.id, before => setTypedOriginal(before, text, before.original_invoice_date))
        }
      />
      <span className={styles.date}>
        <DateInput
          data-cell="ref"
          when="past"
          aria-label={`${label}, date`}
          className={GRID_CELL_CLASS}
          value={date}
          onChange={({ target }) =>
            sheet.updateLine(line.id, before =>
              setTypedOriginal(before, before.original_invoice_number, target.value),
            )
          }
        />
      </span>
      {line.ref_invoices.length > 0 && (
        <button
          type="button"
          className={styles.small}
          title="Choose from the party's bills"
          data-enter-skip=""
          onClick={showList}
        >
          List
        </button>
      )}
    </span>
  );
}

/**
 * An earlier bill line as its paper has it, by which the user tells it: 2024-25 · A45 · 01-06-2024 · B1 · 10 @ 266.50 ·
 * 4 left
 */
function originalText(original: ReturnBillLine): string {
  const { year, invoice_no, invoice_date, batch, quantity, billed_rate, bill_quantity, returned } = original;
  const parts = [
    year,
    invoice_no,
    formatDate(invoice_date.slice(0, 10)),
    batchLabel(batch),
    quantityText(quantity),
  ];
  // Empty parts drop out together with their separator, so a line without a batch shows no doubled
  // dot.
  const bill = `${parts.filter(Boolean).join(' · ')} @ ${formatFixedAmount(billed_rate)}`;
  // What is left counts from bill_quantity: 10 billed and 6 returned leave 4, while 12 returned
  // give 0, not -2. With nothing returned the ending is omitted.
  return returned ? `${bill} · ${quantityText(Math.max(0, bill_quantity - returned))} left` : bill;
}
