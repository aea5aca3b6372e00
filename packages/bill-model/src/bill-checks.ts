import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { batchDatesWithoutNumberError, checkBatchDates } from '@zarvo/values/batch-dates';
import { gstinFormatProblem } from '@zarvo/values/gstin';
import { DUE_BEFORE_RECEIVED, datedAfterReceivedMessage } from './bill-dates';
import type { BillDraft } from './bill-draft';
import {
  type BillLine,
  isBlankLine,
  isChargeLine,
  isInwardType,
  isItemLine,
  isReturnType,
  lineUnits,
  roundQuantity,
} from './bill-line';
import { hasTypedReturnBatch } from './line-batches';
import { originalKey, originalUnitsLeft } from './original-bills';

export type CheckedBill = Pick<
  BillDraft,
  | 'transaction_type'
  | 'document_series'
  | 'invoice_number'
  | 'invoice_date'
  | 'posting_date'
  | 'due_date'
  | 'payment_mode'
  | 'party'
  | 'ship_to_party'
>;

export interface BillCheckOptions {
  /** One list of lines makes a bill in each of several books. */
  multi?: boolean;
  shipTo?: boolean;
  edit?: boolean;
  /** What `savedOriginalKeys` gives for the bill under edit. */
  saved?: ReadonlyMap<string, string>;
}

type Problem = string | false;

/** Every reason why the bill can't be saved; page and engine ask the same. */
export function billProblems(
  invoice: CheckedBill,
  lines: readonly BillLine[],
  docType: BillType,
  options: BillCheckOptions = {},
): string[] {
  const filled = lines.filter(line => !isBlankLine(line));
  const returned = returnedUnits(filled);
  const problems: Problem[] = [
    !options.multi &&
      !options.edit &&
      !(invoice.transaction_type && invoice.document_series) &&
      'Choose the bill type and bill book.',
    ...(isInwardType(docType) ? inwardProblems(invoice, docType) : []),
    ...partyProblems(invoice, docType, options.shipTo ?? false),
    filled.length === 0 && 'Add at least one item.',
    ...filled.flatMap((line, index) => {
      const label = `Line ${index + 1}${line.name && ` (${line.name})`}`;
      const ofLine = lineProblems(line, invoice, docType, options, returned.get(line) ?? 0);
      return ofLine.map(problem => problem && `${label}: ${problem}`);
    }),
  ];
  return problems.flatMap(problem => problem || []);
}

function inwardProblems(invoice: CheckedBill, docType: BillType): Problem[] {
  const isReturn = docType === 'SR';
  const { invoice_date: dated, posting_date: received, due_date: due } = invoice;
  return [
    !invoice.invoice_number.trim() &&
      (isReturn ? 'Enter the return bill number.' : 'Enter the supplier bill number.'),
    receivedDateProblem(isReturn ? 'return' : 'supplier bill', dated, received, due),
  ];
}

/** The party's paper, the day it came and the day it is due, in that order. */
function receivedDateProblem(what: string, dated: string, received: string, due: string): Problem {
  if (!received) return 'Enter the received date.';
  if (dated > received) return datedAfterReceivedMessage(what, received);
  return due !== '' && due < received && DUE_BEFORE_RECEIVED;
}

export function isCashSale(invoice: Pick<BillDraft, 'payment_mode' | 'party'>, docType: BillType): boolean {
  return docType === 'SIN' && invoice.payment_mode === 'cash' && !invoice.party.account_id;
}

function partyProblems(invoice: CheckedBill, docType: BillType, shipTo: boolean): Problem[] {
  const { party, ship_to_party: recipient } = invoice;
  const recipientGstin = shipTo && gstinFormatProblem(recipient?.gstin ?? '');
  return [
    invoice.payment_mode === 'credit' && !party.account_id && 'Choose a saved account for a credit bill.',
    !party.name.trim() && !isCashSale(invoice, docType) && 'Enter the party name.',
    gstinFormatProblem(party.gstin),
    shipTo && !recipient?.name.trim() && 'Enter the shipping recipient name.',
    recipientGstin && `Ship to: ${recipientGstin}`,
  ];
}

function lineProblems(
  line: BillLine,
  invoice: CheckedBill,
  docType: BillType,
  options: BillCheckOptions,
  returned: number,
): Problem[] {
  const isItem = isItemLine(line);
  const typedNumber = line.batch_number.trim() !== '';
  const needsBatch =
    isItem &&
    docType !== 'PIN' &&
    line.batches.length > 1 &&
    !line.batch_id &&
    !(isReturnType(docType) && typedNumber);
  const typesDates = (isItem && docType === 'PIN') || hasTypedReturnBatch(line, docType);
  return [
    line.discount_error,
    isItem && line.calculation_mode !== 'amount' && !(lineUnits(line) > 0) && 'enter the units.',
    needsBatch && 'choose a batch.',
    ...(typesDates ? checkBatchDates(line.manufactured, line.expiry) : []),
    isItem &&
      !line.batch_id &&
      batchDatesWithoutNumberError(line.batch_number, line.manufactured, line.expiry),
    isChargeLine(line) && !line.product_id && !line.name.trim() && 'choose the charge.',
    isChargeLine(line) &&
      options.multi === true &&
      !line.category_id &&
      'choose the bill category for this charge.',
    ...(isItem && isReturnType(docType) ? returnProblems(line, invoice, options, returned) : []),
  ];
}

function returnProblems(
  line: BillLine,
  invoice: CheckedBill,
  { saved }: BillCheckOptions,
  returned: number,
): Problem[] {
  const number = line.original_invoice_number.trim();
  const date = line.original_invoice_date.slice(0, 10);
  const isSaved = saved?.get(line.invoice_item_id) === originalKey(line);
  const left = originalUnitsLeft(line);
  return [
    !number !== !date && !isSaved && 'enter both the number and the date of the original bill.',
    date > invoice.invoice_date.slice(0, 10) && 'the original bill is dated after this return.',
    left !== null &&
      returned > left &&
      `only ${left} ${left === 1 ? 'unit is' : 'units are'} left to return on bill ${number}.`,
  ];
}

/** Units that each line and the lines before it take back from the same item of the same original bill. */
function returnedUnits(lines: readonly BillLine[]): Map<BillLine, number> {
  const taken = new Map<string, number>();
  return new Map(
    lines.map(line => {
      const original = `${line.product_id}|${originalKey(line)}`;
      const units = roundQuantity((taken.get(original) ?? 0) + lineUnits(line));
      taken.set(original, units);
      return [line, lineUnits(line) && units];
    }),
  );
}
