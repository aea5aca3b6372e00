import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { parseBatchDate } from '@zarvo/values/batch-dates';
import { groupBy } from '@zarvo/values/group-by';
import { type BillLine, isInwardType, isItemLine, type StockBatch } from './bill-line';
import { meansDate, sameBatchNumber } from './line-batches';

interface Dates {
  manufactured: string;
  expiry: string;
}

/**
 * Lines of one item with one batch number are one batch, such as goods and the free ones under them: they have the dates
 * that were typed on any of them. Only different dates make two batches.
 */
export function withSharedBatches<Line extends BillLine>(
  lines: readonly Line[],
  docType: BillType,
): readonly Line[] {
  if (!isInwardType(docType)) return lines;
  const shared = new Map<Line, Dates>();
  const named = lines.filter(line => isItemLine(line) && line.batch_number.trim());
  for (const group of groupBy(named, numberOfItem).values()) {
    if (group.length > 1) for (const [line, dates] of sharedDates(group)) shared.set(line, dates);
  }
  return lines.map(line => {
    const dates = shared.get(line);
    // On a return, the user has chosen the batch himself.
    const isChosen = docType !== 'PIN' && line.batch_id !== '';
    if (!dates || isChosen || isSame(dates, datesOf(line))) return line;
    // The number alone may have meant another batch, which the item had before.
    return { ...line, ...dates, batch_id: '' };
  });
}

/**
 * The lines of a saved purchase as if they were typed anew: the dates of a batch stand on the first of its lines alone, so
 * whoever corrects them there has corrected the batch.
 */
export function withDatesOnce(lines: readonly BillLine[]): BillLine[] {
  const above = new Map<string, string>();
  return lines.map(line => {
    const number = numberOfItem(line);
    const isRepeated = line.batch_id !== '' && above.get(number) === line.batch_id;
    above.set(number, line.batch_id);
    return isRepeated ? { ...line, manufactured: '', expiry: '' } : line;
  });
}

/** A line whose batch number is being typed. */
export interface NamedLine {
  /** As it was before. */
  line: BillLine;
  /** The dates that its batch had then, on whatever line they stand. */
  dates: Dates;
}

export function beforeNaming(
  lines: readonly BillLine[],
  line: BillLine,
  docType: BillType,
  batches: readonly StockBatch[],
): NamedLine {
  const { manufactured, expiry } = withSharedBatches(lines, docType).find(({ id }) => id === line.id) ?? line;
  // The line that had the dates of a saved batch may have got another number by now.
  const saved = line.invoice_item_id ? batches.find(({ id }) => id === line.batch_id) : undefined;
  const dates = {
    manufactured: manufactured || (saved?.manufacturing_date ?? ''),
    expiry: expiry || (saved?.expiry_date ?? ''),
  };
  return { line, dates };
}

/**
 * The dates that goods have under another batch number: those that were typed for them, or those of the batch that they
 * were of. A number that the item or another line has already keeps its own, which are left out here.
 */
export function datesNamed(
  number: string,
  { line, dates }: NamedLine,
  lines: readonly BillLine[],
  batches: readonly StockBatch[],
): Dates {
  const { manufactured, expiry } = line;
  const isOfSaved = line.invoice_item_id !== '' && line.batch_id !== '';
  const isTyped = (manufactured || expiry) && !isOfSaved;
  if (isTyped || sameBatchNumber(number, line.batch_number)) return { manufactured, expiry };
  const named = numberOfItem({ ...line, batch_number: number });
  // Of several batches with one number, only the dates tell which is meant.
  const isKnown =
    batches.filter(batch => sameBatchNumber(batch.number, number)).length === 1 ||
    lines.some(other => other.id !== line.id && numberOfItem(other) === named);
  return isKnown || !number.trim() ? { manufactured: '', expiry: '' } : dates;
}

function numberOfItem({ product_id, batch_number }: BillLine): string {
  return `${product_id} ${batch_number.trim().toUpperCase()}`;
}

/** What each line of one number means. One without dates is of the batch above it, else of the first. */
function sharedDates<Line extends BillLine>(lines: readonly Line[]): Map<Line, Dates> {
  const batches: Dates[] = [];
  const found = new Map<Line, Dates>();
  for (const line of lines) {
    const dates = datesOf(line);
    if (!dates.manufactured && !dates.expiry) continue;
    const known = batches.find(batch => joined(batch, dates));
    const batch = known ?? { ...dates };
    if (known) Object.assign(known, joined(known, dates));
    else batches.push(batch);
    found.set(line, batch);
  }
  let above = batches[0];
  for (const line of lines) {
    above = found.get(line) ?? above;
    if (above) found.set(line, above);
  }
  return found;
}

function datesOf({ manufactured, expiry }: BillLine): Dates {
  return { manufactured: storedDate(manufactured), expiry: storedDate(expiry) };
}

function joined(a: Dates, b: Dates): Dates | undefined {
  const manufactured = joinedDate(a.manufactured, b.manufactured);
  const expiry = joinedDate(a.expiry, b.expiry);
  return manufactured === undefined || expiry === undefined ? undefined : { manufactured, expiry };
}

/** A month, such as 06/2028, stays as it was typed. */
function storedDate(text: string): string {
  return parseBatchDate(text) || text.trim();
}

/** The fuller one of two dates that may be the same, such as 06/2028 and 30/06/2028. */
function joinedDate(a: string, b: string): string | undefined {
  if (a === b || meansDate(a, b)) return b;
  return meansDate(b, a) ? a : undefined;
}

function isSame(a: Dates, b: Dates): boolean {
  return a.manufactured === b.manufactured && a.expiry === b.expiry;
}
