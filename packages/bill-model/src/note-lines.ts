/*
 * Turns each edit of a note line into a new line and adds the lines up for display. An edit first
 * asks whether the line is a plain amount, which carries no GST and is stored without a sign, or a
 * taxed one, whose figures are recalculated by the helpers for notes. Lines are copied and not
 * changed in place, so a caller must keep what is returned. Which tax applies is handed in by the
 * caller as isIgst.
 */
import type { LineType } from '@zarvo/native-contract/books/document-fields';
import type { NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { addAmounts, roundAmount, subtractAmounts } from './amounts';
import { CHARGE_TYPE_LABELS } from './document-types';
import {
  inclusiveNoteLine,
  isPlainAmountLine,
  noteLineTotal,
  patchNoteLine,
  recalcNoteLine,
  reworkNoteLine,
} from './note';

// What a user does to the lines of a note. Texts, the reference quantity and the price difference change nothing
// else on a line, so they need no function here: a total that was typed has to stay to the paisa.

const MOST_PERCENT = 100;
const LINE_TYPES = ['ITEM', 'ADDG', 'ADD', 'LESS'] as const;
/**
 * Types that aren't listed here call their own line an Adjustment.
 */
const OWN_LINE_LABELS: Readonly<Record<string, string>> = { OPN: 'Expense', OSL: 'Revenue' };

export function noteLineKindOptions(type: string): { value: LineType; label: string }[] {
  const own = OWN_LINE_LABELS[type] ?? 'Adjustment';
  return LINE_TYPES.map(value => ({ value, label: value === 'ITEM' ? own : CHARGE_TYPE_LABELS[value] }));
}

/**
 * HSN and rate are left out of this test on purpose of the inheritance below: a line that has only
 * taken those over is still blank. An id makes a line count as filled even if all else was
 * emptied.
 */
export function isBlankNoteLine(line: NoteLine): boolean {
  const { line_type, id, name, description, original_invoice_number, account } = line;
  return (
    line_type === 'ITEM' &&
    ![id, name.trim(), description.trim(), original_invoice_number, account].some(Boolean) &&
    ![line.taxable_amount, line.net_amount, line.quantity, line.price, line.discount_amount].some(Boolean)
  );
}

/** Most lines of a note are taxed alike: a blank one takes HSN and rate of the line above it. */
export function inheritLineTax(line: NoteLine, previous: NoteLine | undefined): NoteLine {
  if (!previous || isPlainAmountLine(previous) || !isBlankNoteLine(line)) return line;
  // A rate of 0 counts as not set here and is replaced.
  return { ...line, hsn: line.hsn || previous.hsn, tax_rate: line.tax_rate || previous.tax_rate };
}

export function setNoteLineKind(line: NoteLine, line_type: LineType, isIgst: boolean): NoteLine {
  const changed = { ...line, line_type };
  // The new kind decides, not the old one: a taxed line of -100 that becomes LESS is stored as 100
  // with no GST.
  return isPlainAmountLine(changed)
    ? plainAmountLine(changed, line.taxable_amount)
    : reworkNoteLine(changed, isIgst);
}

/** `amount`: before GST. */
export function setNoteLineTaxable(line: NoteLine, amount: number, isIgst: boolean): NoteLine {
  // Both amounts are set together, so the typed figure and the one that is taxed stay equal.
  return isPlainAmountLine(line)
    ? plainAmountLine(line, amount)
    : patchNoteLine(line, { taxable_amount: amount, entered_amount: amount }, isIgst);
}

/** `total`: with GST. */
export function setNoteLineTotal(line: NoteLine, total: number, isIgst: boolean): NoteLine {
  return isPlainAmountLine(line) ? plainAmountLine(line, total) : inclusiveNoteLine(line, total, isIgst);
}

export function setNoteLineRate(line: NoteLine, rate: number, isIgst: boolean): NoteLine {
  // Only the upper end is held, so 180 becomes 100; a negative rate passes here and is refused by
  // validateNote.
  return reworkNoteLine({ ...line, tax_rate: Math.min(rate, MOST_PERCENT) }, isIgst);
}

export function setNoteLineDiscount(line: NoteLine, discount_amount: number, isIgst: boolean): NoteLine {
  // The discount comes off the gross, not off the last taxable amount, so typing it twice doesn't
  // deduct it twice.
  const taxable_amount = subtractAmounts(line.gross_amount, discount_amount);
  return patchNoteLine(line, { discount_amount, taxable_amount }, isIgst);
}

/** The party's paper may round a tax its own way. */
export function setNoteLineTax(line: NoteLine, tax: 'cgst' | 'sgst' | 'igst', amount: number): NoteLine {
  const changed = { ...line, [`${tax}_amount`]: roundAmount(amount) };
  // The other taxes and the taxable amount stay put: 100 + 9.01 + 9 gives 118.01.
  return { ...changed, net_amount: noteLineTotal(changed) };
}

function plainAmountLine(line: NoteLine, amount: number): NoteLine {
  // The sign is dropped because the line type alone says whether the amount is added or deducted.
  const taxable_amount = Math.abs(roundAmount(amount));
  // With no GST on such a line there is nothing to split, so isIgst is simply false.
  return recalcNoteLine(
    {
      ...line,
      amount_tax_basis: 'exclusive',
      entered_amount: taxable_amount,
      taxable_amount,
      discount_amount: 0,
    },
    false,
  );
}

export interface NoteTotals {
  lines: number;
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
  /** Additions without GST, and deductions without their sign. */
  others: number;
  less: number;
  net: number;
}

/**
 * The net takes in every filled line, while the taxable amount and the taxes come from taxed lines
 * only.
 */
export function noteTotals(lines: readonly NoteLine[]): NoteTotals {
  const totals = { lines: 0, taxable: 0, cgst: 0, sgst: 0, igst: 0, others: 0, less: 0, net: 0 };
  for (const line of lines) {
    if (isBlankNoteLine(line)) continue;
    const total = noteLineTotal(line);
    totals.lines++;
    totals.net = addAmounts(totals.net, total);
    // The total of a deduction is negative, so subtracting it makes the sum grow: 0 - (-0.5) =
    // 0.5.
    if (line.line_type === 'ADD') totals.others = addAmounts(totals.others, total);
    else if (line.line_type === 'LESS') totals.less = subtractAmounts(totals.less, total);
    else {
      totals.taxable = addAmounts(totals.taxable, line.taxable_amount);
      totals.cgst = addAmounts(totals.cgst, line.cgst_amount);
      totals.sgst = addAmounts(totals.sgst, line.sgst_amount);
      totals.igst = addAmounts(totals.igst, line.igst_amount);
    }
  }
  return totals;
}
