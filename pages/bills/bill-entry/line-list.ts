import type { BillProblem } from '@zarvo/bill-model/bill-checks';
import type { BillDraft } from '@zarvo/bill-model/bill-draft';
import {
  type BillLine,
  type BillTax,
  blankBillLine,
  isEmptyLine,
  isItemLine,
  isReturnType,
  isSamePrice,
  lineUnits,
  nextLineId,
} from '@zarvo/bill-model/bill-line';
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import { lineForType } from '@zarvo/bill-model/item-line';
import { setLineDiscounts, setLineTax, setSavedLineTax } from '@zarvo/bill-model/line-changes';
import {
  chooseOriginalBill,
  matchTypedOriginal,
  returnState,
  TYPED_ORIGINAL_KEY,
} from '@zarvo/bill-model/original-bills';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { BillDraftValue } from './bill-draft-value';

// What the bill does with its lines by itself.

/** The bill after any change: the tax follows the party, the lines follow the tax, and a blank line comes last. */
export function settledBill(bill: BillDraftValue, docType: BillType, companyState: string): BillDraftValue {
  const tax = taxOf(taxedParty(bill, docType), bill.tax, companyState);
  const lines = withEmptyLine(tax === bill.tax ? bill.lines : taxedLines(bill, docType, tax), bill);
  return tax === bill.tax && lines === bill.lines ? bill : { ...bill, tax, lines };
}

function taxedLines({ lines, tax: before }: BillDraftValue, docType: BillType, tax: BillTax): BillLine[] {
  const isSaved = lines.some(line => line.invoice_item_id !== '');
  return lines.map(line =>
    isSaved ? setSavedLineTax(line, tax, before) : setLineTax(line, docType, tax, before),
  );
}

/** The party with the state by which the bill is taxed. */
export function taxedParty({ invoice, lines }: BillDraftValue, docType: BillType): BillDraft['party'] {
  const { party } = invoice;
  return isReturnType(docType) ? { ...party, state_code: returnState(lines, party.state_code) } : party;
}

function taxOf(party: BillDraft['party'], before: BillTax, companyState: string): BillTax {
  const tax = billTaxFor(party, companyState, before.isIgst);
  return tax.hasGstin === before.hasGstin && tax.isIgst === before.isIgst ? before : tax;
}

function withEmptyLine(lines: readonly BillLine[], bill: BillDraftValue): readonly BillLine[] {
  const last = lines.at(-1);
  return last && isEmptyLine(last) ? lines : [...lines, blankBillLine(newLineId(bill))];
}

/**
 * An id for a new line. On a bill from photos the ids of the printed lines stay theirs, even of those that were left
 * out.
 */
export function newLineId({ lines, read }: BillDraftValue): string {
  return nextLineId([...lines, ...(read?.lines ?? [])]);
}

/**
 * The lines for a bill that becomes one of another type: its items are sold, bought or taken back as that type does it.
 */
export function linesForType(
  { lines, tax }: BillDraftValue,
  docType: BillType,
  masters: ReadonlyMap<string, StockItem>,
): readonly BillLine[] {
  return lines.map(line => {
    const item = isItemLine(line) && masters.get(line.product_id);
    return item ? lineForType(line, item, docType, tax) : line;
  });
}

/** Gives the lines the batches that their items have by now; the same lines where nothing has changed. */
export function withMasters(
  lines: readonly BillLine[],
  masters: ReadonlyMap<string, StockItem>,
): readonly BillLine[] {
  const known = lines.map(line => {
    const master = masters.get(line.product_id);
    if (!master) return line;
    const { batches } = master;
    const category_id = line.category_id || master.category;
    return line.batches === batches && line.category_id === category_id
      ? line
      : { ...line, batches, category_id };
  });
  return known.every((line, place) => line === lines[place]) ? lines : known;
}

/** Gives the lines of a return the earlier bills that their goods can come back from. */
export function withOriginals(
  lines: readonly BillLine[],
  originals: readonly ReturnBillLine[],
  tax: BillTax,
  known: { docType: BillType; masters: ReadonlyMap<string, StockItem> },
): readonly BillLine[] {
  return lines.map(line => {
    if (!isItemLine(line)) return line;
    const ref_invoices = originals.filter(({ product_id }) => product_id === line.product_id);
    const isListed = !line.ref_key || ref_invoices.some(({ key }) => key === line.ref_key);
    const kept = isListed || line.ref_key === TYPED_ORIGINAL_KEY ? line : withoutOriginal(line, tax, known);
    const matched = matchTypedOriginal({ ...kept, ref_invoices });
    const [only, second] = ref_invoices;
    return only && !second && isOpenReturn(matched) ? chooseOriginalBill(matched, only.key, tax) : matched;
  });
}

/**
 * The goods of a wrong party's bill, once the right one is chosen. The price of that bill goes with it, but not one that was
 * typed or saved.
 */
function withoutOriginal(
  line: BillLine,
  tax: BillTax,
  { docType, masters }: Parameters<typeof withOriginals>[3],
): BillLine {
  const { ref_invoices, ref_key, discounts } = line;
  const billed = ref_invoices.find(({ key }) => key === ref_key);
  const isAsBilled =
    !line.invoice_item_id &&
    line.calculation_mode === 'quantity' &&
    billed !== undefined &&
    isSamePrice(line, billed);
  const item = isAsBilled && masters.get(line.product_id);
  if (item) return setLineDiscounts(lineForType(line, item, docType, tax), discounts, tax);
  return { ...line, ref_key: '', original_invoice_number: '', original_invoice_date: '' };
}

/** Whether nobody has said yet which bill the goods come back from, or at what price. */
function isOpenReturn(line: BillLine): boolean {
  const isPriced = line.unit_price > 0 || line.included_unit_price > 0 || line.entered_amount > 0;
  return !line.original_invoice_number && !line.invoice_item_id && !(line.quantity && isPriced);
}

const READING_ORIGINALS =
  'The bills that these goods can come back from are still being read. Save again in a moment, or type the rate.';

/** What keeps a return from being saved whose goods would come back for nothing. */
export function unpricedReturnProblems(lines: readonly BillLine[], isReading: boolean): BillProblem[] {
  const filled = lines.filter(line => !isEmptyLine(line));
  const open = filled.filter(line => isItemLine(line) && isOpenReturn(line));
  const [first] = open;
  if (isReading && first) return [{ text: READING_ORIGINALS, at: 'rate', line: first.id }];
  const unpriced = open.find(line => lineUnits(line) > 0 && line.ref_invoices.length > 0);
  if (!unpriced) return [];
  const label = `Line ${filled.indexOf(unpriced) + 1} (${unpriced.name})`;
  const text = `${label}: choose the bill that the goods come back from, or type their rate.`;
  return [{ text, at: 'ref', line: unpriced.id }];
}
