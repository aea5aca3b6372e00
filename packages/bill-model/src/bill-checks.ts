import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { ADDRESS_PATTERNS } from '@zarvo/values/address-patterns';
import {
  batchDatesWithoutNumberError,
  checkBatchDates,
  formatBatchDate,
  isExpired,
  parseBatchDate,
} from '@zarvo/values/batch-dates';
import { formatMoney } from '@zarvo/values/format';
import { gstinDoubt, gstinFormatProblem } from '@zarvo/values/gstin';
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
  linkedUnits,
  unitsOfLines,
} from './bill-line';
import { billNet } from './bill-totals';
import { hasTypedReturnBatch } from './line-batches';
import { wasGivenAway } from './original-bills';
import { type Problem, returnChecks, type SavedReturnLine } from './return-checks';
import { withSharedBatches } from './shared-batches';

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

export interface BillProblem {
  text: string;
  /** Where it is put right: a field of the bill's head, or a cell of the line. */
  at: string;
  line?: string;
}

const MORE_TAKEN =
  'more units are taken from delivery notes than the line has. Take fewer, or raise the units.';

type Check = readonly [at: string, problem: Problem];

/** Every reason why the bill can't be saved; page and engine ask the same. */
export function billProblems(...bill: Parameters<typeof findBillProblems>): string[] {
  return findBillProblems(...bill).map(({ text }) => text);
}

/** The same with their places. */
export function findBillProblems(
  invoice: CheckedBill,
  lines: readonly BillLine[],
  docType: BillType,
  options: BillCheckOptions = {},
): BillProblem[] {
  const filled = withSharedBatches(
    lines.filter(line => !isEmptyLine(line)),
    docType,
  );
  const ofReturn = isReturnType(docType)
    ? returnChecks(filled, invoice.invoice_date, options.saved)
    : () => [];
  const isBooked = options.multi || options.edit || (invoice.transaction_type && invoice.document_series);
  const head: Check[] = [
    ['type', !isBooked && 'Choose the bill type and bill book.'],
    ...(isInwardType(docType) ? inwardProblems(invoice, docType) : [dueDateProblem(invoice)]),
    ...partyProblems(invoice, docType, options.shipTo ?? false),
  ];
  return [
    ...head.flatMap(([at, text]) => (text ? { text, at } : [])),
    ...(filled.length ? [] : [{ text: 'Add at least one item.', at: 'item', line: lines[0]?.id ?? '' }]),
    ...checkLines(filled, line => [
      ...lineProblems(line, docType, options),
      ...ofReturn(line).map((problem): Check => ['ref', problem]),
    ]),
    ...deductionProblems(filled),
  ];
}

function deductionProblems(filled: readonly BillLine[]): BillProblem[] {
  const deduction = filled.findLast(({ line_type }) => line_type === 'LESS');
  const net = billNet(filled);
  if (!deduction || net >= 0) return [];
  const text = `The bill has ${formatMoney(-net)} more taken off than it comes to. Correct the deduction.`;
  return [{ text, at: 'amount', line: deduction.id }];
}

/** What is found in each line, told by its number and name. */
function checkLines(
  filled: readonly BillLine[],
  findChecks: (line: BillLine) => readonly Check[],
): BillProblem[] {
  return filled.flatMap((line, index) => {
    const label = `Line ${index + 1}${line.name && ` (${line.name})`}`;
    return findChecks(line).flatMap(([at, problem]) =>
      problem ? { text: `${label}: ${problem}`, at, line: line.id } : [],
    );
  });
}

/** What looks mistyped in a bill and may be meant all the same: told once, and taken by the next save. */
export function findBillDoubts(
  invoice: CheckedBill,
  lines: readonly BillLine[],
  docType: BillType,
  { shipTo = false }: Pick<BillCheckOptions, 'shipTo'> = {},
): BillProblem[] {
  const filled = lines.filter(line => !isEmptyLine(line));
  return [
    ...findPartyDoubts(invoice, shipTo),
    ...checkLines(filled, line => lineDoubts(line, filled, docType, invoice.invoice_date)),
  ];
}

function lineDoubts(
  line: BillLine,
  lines: readonly BillLine[],
  docType: BillType,
  billDate: string,
): Check[] {
  // A price that a discount takes whole was meant to be given away.
  const isFree =
    line.gross_amount === 0 && !(isReturnType(docType) ? wasGivenAway(line) : comesWithPaid(line, lines));
  const hasExpired = docType === 'SIN' && isItemLine(line) && isExpired(line.expiry, billDate);
  const batch = line.batch_number.trim();
  return [
    [
      isItemLine(line) ? 'rate' : 'amount',
      isFree && 'it comes to ₹0.00. Enter its price, or save again to keep it.',
    ],
    [
      'batch',
      hasExpired &&
        `its batch${batch && ` ${batch}`} expired on ${formatBatchDate(line.expiry)}. Save again to sell it all the same.`,
    ],
  ];
}

/** Of the same item, at least two thirds are paid for, as in 2 + 1. */
function comesWithPaid({ product_id }: BillLine, lines: readonly BillLine[]): boolean {
  const same = lines.filter(line => line.product_id === product_id);
  const free = unitsOfLines(same.filter(({ gross_amount }) => gross_amount === 0));
  const paid = unitsOfLines(same.filter(({ gross_amount }) => gross_amount > 0));
  return free > 0 && paid >= 2 * free;
}

/** Of a saved party its account has told it. */
export function findPartyDoubts(
  {
    party,
    ship_to_party: recipient,
  }: Pick<CheckedBill, 'party'> & Partial<Pick<CheckedBill, 'ship_to_party'>>,
  shipTo = false,
): BillProblem[] {
  const typed = [
    { at: 'gstin', text: party.account_id ? '' : gstinDoubt(party.gstin) },
    { at: 'ship-gstin', text: shipTo ? gstinDoubt(recipient?.gstin ?? '') : '' },
  ];
  return typed.filter(({ text }) => text);
}

function inwardProblems(invoice: CheckedBill, docType: BillType): Check[] {
  const isReturn = docType === 'SR';
  const { invoice_date: dated, posting_date: received, due_date: due } = invoice;
  const noNumber = isReturn ? 'Enter the return bill number.' : 'Enter the supplier bill number.';
  return [
    ['number', !invoice.invoice_number.trim() && noNumber],
    receivedDateProblem(isReturn ? 'return' : 'supplier bill', dated, received, due),
  ];
}

/** The party's paper, the day it came and the day it is due, in that order. */
function receivedDateProblem(what: string, dated: string, received: string, due: string): Check {
  if (!received) return ['received', 'Enter the received date.'];
  if (dated > received) return ['received', datedAfterReceivedMessage(what, received)];
  return ['due', due !== '' && due < received && DUE_BEFORE_RECEIVED];
}

function dueDateProblem({ invoice_date: dated, due_date: due }: CheckedBill): Check {
  return ['due', due !== '' && due < dated && DUE_BEFORE_BILL];
}

export function isCashSale(invoice: Pick<BillDraft, 'payment_mode' | 'party'>, docType: BillType): boolean {
  return docType === 'SIN' && invoice.payment_mode === 'cash' && !invoice.party.account_id;
}

function partyProblems(invoice: CheckedBill, docType: BillType, shipTo: boolean): Check[] {
  const { party, ship_to_party: recipient } = invoice;
  const isTyped = invoice.payment_mode !== 'credit' && !party.account_id;
  const recipientGstin = shipTo && gstinFormatProblem(recipient?.gstin ?? '');
  const recipientState = shipTo && stateCodeProblem(recipient?.state_code ?? '');
  return [
    [
      'party',
      invoice.payment_mode === 'credit' && !party.account_id && 'Choose a saved account for a credit bill.',
    ],
    ['party', !party.name.trim() && !isCashSale(invoice, docType) && 'Enter the party name.'],
    ['gstin', gstinFormatProblem(party.gstin)],
    ['state', stateCodeProblem(party.state_code)],
    ...(isTyped ? typedPartyProblems(party) : []),
    ['ship-name', shipTo && !recipient?.name.trim() && 'Enter the shipping recipient name.'],
    ['ship-gstin', recipientGstin && `Ship to: ${recipientGstin}`],
    ['ship-state', recipientState && `Ship to: ${recipientState}`],
  ];
}

/** What is wrong with a state code that was given: the tax follows from it. */
export function stateCodeProblem(code: string): string {
  if (!code.trim() || stateName(code.trim())) return '';
  return `No state has the code ${code.trim()}: enter its two digits, such as 37.`;
}

/** What is known of a saved account was checked there. */
function typedPartyProblems({ state_code, phone }: CheckedBill['party']): Check[] {
  const { pattern } = ADDRESS_PATTERNS.phone;
  return [
    ['state', !state_code.trim() && 'Enter the state code of the party.'],
    ['mobile', phone.trim() !== '' && !pattern.test(phone.trim()) && 'A mobile number has 10 digits.'],
  ];
}

function lineProblems(line: BillLine, docType: BillType, options: BillCheckOptions): Check[] {
  const isItem = isItemLine(line);
  const typedNumber = line.batch_number.trim() !== '';
  const needsBatch =
    isItem &&
    docType !== 'PIN' &&
    line.batches.length > 1 &&
    !line.batch_id &&
    !(isReturnType(docType) && typedNumber);
  const makesBatch = isItem && docType === 'PIN' && !line.batch_id;
  const typesDates = makesBatch || hasTypedReturnBatch(line, docType);
  const dates = typesDates ? checkBatchDates(line.manufactured, line.expiry) : [];
  const wrongDate = line.manufactured.trim() && !parseBatchDate(line.manufactured) ? 'mfg' : 'exp';
  const isNumberless = isItem && !line.batch_id;
  const isCharge = isChargeLine(line);
  const needsCategory = isCharge && options.multi === true && !line.category_id;
  return [
    ['item', isBlankLine(line) && 'choose its item.'],
    ['disc', line.discount_error],
    ['units', isItem && line.calculation_mode !== 'amount' && !(lineUnits(line) > 0) && 'enter the units.'],
    ['dc', linkedUnits(line) > lineUnits(line) && MORE_TAKEN],
    ['batch', needsBatch && 'choose a batch.'],
    ...dates.map((problem): Check => [wrongDate, problem]),
    [
      'batch',
      isNumberless && batchDatesWithoutNumberError(line.batch_number, line.manufactured, line.expiry),
    ],
    ['item', isCharge && !line.product_id && !line.name.trim() && 'choose the charge.'],
    ['batch', needsCategory && 'choose the bill category for this charge.'],
  ];
}
