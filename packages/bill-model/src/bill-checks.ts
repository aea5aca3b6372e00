import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { ADDRESS_PATTERNS } from '@zarvo/values/address-patterns';
import { batchDatesWithoutNumberError, checkBatchDates } from '@zarvo/values/batch-dates';
import { gstinFormatProblem } from '@zarvo/values/gstin';
import { stateName } from '@zarvo/values/states';
import { DUE_BEFORE_BILL, DUE_BEFORE_RECEIVED, datedAfterReceivedMessage } from './bill-dates';
import type { BillDraft } from './bill-draft';
import {
  type BillLine,
  isBlankLine,
  isChargeLine,
  isEmptyLine,
  isInwardType,
  isItemLine,
  isReturnType,
  lineUnits,
} from './bill-line';
import { hasTypedReturnBatch } from './line-batches';
import { type Problem, returnChecks, type SavedReturnLine } from './return-checks';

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
  /** The lines that the bill under edit was saved with. */
  saved?: readonly SavedReturnLine[];
}

/** Every reason why the bill can't be saved; page and engine ask the same. */
export function billProblems(
  invoice: CheckedBill,
  lines: readonly BillLine[],
  docType: BillType,
  options: BillCheckOptions = {},
): string[] {
  const filled = lines.filter(line => !isEmptyLine(line));
  const ofReturn = isReturnType(docType)
    ? returnChecks(filled, invoice.invoice_date, options.saved)
    : () => [];
  const problems: Problem[] = [
    !options.multi &&
      !options.edit &&
      !(invoice.transaction_type && invoice.document_series) &&
      'Choose the bill type and bill book.',
    ...(isInwardType(docType) ? inwardProblems(invoice, docType) : [dueDateProblem(invoice)]),
    ...partyProblems(invoice, docType, options.shipTo ?? false),
    filled.length === 0 && 'Add at least one item.',
    ...filled.flatMap((line, index) => {
      const label = `Line ${index + 1}${line.name && ` (${line.name})`}`;
      const ofLine = [...lineProblems(line, docType, options), ...ofReturn(line)];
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

function dueDateProblem({ invoice_date: dated, due_date: due }: CheckedBill): Problem {
  return due !== '' && due < dated && DUE_BEFORE_BILL;
}

export function isCashSale(invoice: Pick<BillDraft, 'payment_mode' | 'party'>, docType: BillType): boolean {
  return docType === 'SIN' && invoice.payment_mode === 'cash' && !invoice.party.account_id;
}

function partyProblems(invoice: CheckedBill, docType: BillType, shipTo: boolean): Problem[] {
  const { party, ship_to_party: recipient } = invoice;
  const isTyped = invoice.payment_mode !== 'credit' && !party.account_id;
  const recipientGstin = shipTo && gstinFormatProblem(recipient?.gstin ?? '');
  const recipientState = shipTo && stateCodeProblem(recipient?.state_code ?? '');
  return [
    invoice.payment_mode === 'credit' && !party.account_id && 'Choose a saved account for a credit bill.',
    !party.name.trim() && !isCashSale(invoice, docType) && 'Enter the party name.',
    gstinFormatProblem(party.gstin),
    stateCodeProblem(party.state_code),
    ...(isTyped ? typedPartyProblems(party) : []),
    shipTo && !recipient?.name.trim() && 'Enter the shipping recipient name.',
    recipientGstin && `Ship to: ${recipientGstin}`,
    recipientState && `Ship to: ${recipientState}`,
  ];
}

/** What is wrong with a state code that was given: the tax follows from it. */
export function stateCodeProblem(code: string): string {
  if (!code.trim() || stateName(code.trim())) return '';
  return `No state has the code ${code.trim()}: enter its two digits, such as 37.`;
}

/** What is known of a saved account was checked there. */
function typedPartyProblems({ state_code, phone }: CheckedBill['party']): Problem[] {
  const { pattern } = ADDRESS_PATTERNS.phone;
  return [
    !state_code.trim() && 'Enter the state code of the party.',
    phone.trim() !== '' && !pattern.test(phone.trim()) && 'A mobile number has 10 digits.',
  ];
}

function lineProblems(line: BillLine, docType: BillType, options: BillCheckOptions): Problem[] {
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
    isBlankLine(line) && 'choose its item.',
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
  ];
}
