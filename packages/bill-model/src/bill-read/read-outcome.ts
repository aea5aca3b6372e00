/*
 * Compares a saved bill with the record of its read and builds the outcome from three views: the
 * changes, the item each printed line ended up with, and the saved figures. Blank lines are
 * dropped first, and the rest are joined to the record by line id. A record line's place, counted
 * from 1, is its line number in the result. The helpers return lists of changes, empty where
 * nothing differs, so they can be spread together in a fixed order. Nothing passed in is altered.
 */
import type { BillReadOutcome } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { cleanGstin } from '@zarvo/values/gstin';
import { roundAmount } from '../amounts';
import type { BillDraft } from '../bill-draft';
import { type BillLine, type BillTax, isBlankLine, isChargeLine, isItemLine, lineUnits } from '../bill-line';
import { billTotals } from '../bill-totals';
import { differ } from '../document-lines';
import { lineRate } from '../line-figures';
import type { BillReadRecord, BillReadRecordLine } from './read-entries';

type Change = BillReadOutcome['changes'][number];
/** Names of items, charges and accounts by their ids. */
type Names = ReadonlyMap<string, string>;

/** How the saved bill differs from what was read, and what each printed line turned out to be. */
export function billReadOutcome(
  record: BillReadRecord,
  invoice: BillDraft,
  lines: readonly BillLine[],
  tax: BillTax,
  names: Names,
): BillReadOutcome {
  const filled = lines.filter(line => !isBlankLine(line));
  // A record line whose id isn't found here was removed by the user.
  const byId = new Map(filled.map(line => [line.id, line]));
  // Places start at 1, which leaves 0 free to mark saved lines that have no place in the read.
  const readPlaces = new Map(record.lines.map(({ id }, index) => [id, index + 1]));
  // What was printed as a charge stays one even if it is billed with an ordinary item, which
  // isChargeLine alone wouldn't tell.
  const chargeIds = new Set(record.lines.filter(({ charge }) => charge).map(({ id }) => id));
  const [charges, goods] = split(filled, line => isChargeLine(line) || chargeIds.has(line.id));
  // Totals are taken over goods and charges together, so the split above doesn't affect them.
  const { taxable, cgst, sgst, igst, net } = billTotals(filled, tax);
  // Only the spaces go; ' ka/12 ' is saved as 'ka/12', although the comparison with the read
  // ignores case.
  const invoice_number = invoice.invoice_number.trim();
  return {
    reads: record.reads,
    header: record.header,
    supplier_gstin: record.supplier_gstin,
    supplier_name: record.supplier_name ?? '',
    invoice_number,
    lines: goods.filter(isItemLine).length,
    changes: [
      ...headerChanges(record, invoice, names),
      ...record.lines.flatMap((read, index) =>
        lineChanges(read, byId.get(read.id), tax, names).map(change => ({ ...change, line: index + 1 })),
      ),
      ...filled.filter(({ id }) => !readPlaces.has(id)).map(addedLine),
    ],
    items: record.lines
      .filter(({ charge }) => !charge)
      .map(read => matchedItem(read, byId.get(read.id), record.bought)),
    saved: {
      supplier_gstin: cleanGstin(invoice.party.gstin),
      invoice_number,
      invoice_date: day(invoice.invoice_date),
      lines: goods.map(line => ({
        read: readPlaces.get(line.id) ?? 0,
        item_id: line.product_id,
        item: line.name,
        hsn: line.hsn,
        units: lineUnits(line),
        rate: lineRate(line, tax),
        discount: line.discount_amount,
        taxable: line.taxable_amount,
        gst: line.gst_rate,
        batch: batchText(line.batch_number),
        mfg: day(line.manufactured),
        exp: day(line.expiry),
      })),
      charges: charges.map(line => ({
        read: readPlaces.get(line.id) ?? 0,
        item_id: line.product_id,
        item: line.name,
        amount: lineRate(line, tax),
        gst: line.gst_rate,
      })),
      totals: { taxable, cgst, sgst, igst, net },
    },
  };
}

/**
 * Puts each line in exactly one of two lists, those that pass the test first, and keeps their
 * order.
 */
function split(lines: readonly BillLine[], test: (line: BillLine) => boolean): [BillLine[], BillLine[]] {
  return [lines.filter(test), lines.filter(line => !test(line))];
}

/**
 * Cuts a time off an ISO date, so '2026-04-10T08:30' gives '2026-04-10'; an empty date stays
 * empty.
 */
const day = (date: string) => date.slice(0, 10);
const batchText = (number: string) => number.trim().toUpperCase();
/**
 * Rounds before making text, so that a change doesn't show stray decimals.
 */
const amountText = (amount: number) => String(roundAmount(amount));

/**
 * Spaces at the ends and case don't count, so ' x1' equals 'X1'.
 */
function sameText(a: string, b: string): boolean {
  return a.trim().toUpperCase() === b.trim().toUpperCase();
}

/**
 * Compares supplier, number and date in that order. The supplier is compared by account id, not by
 * name, so a renamed account is no change.
 */
function headerChanges(record: BillReadRecord, { party, ...invoice }: BillDraft, names: Names): Change[] {
  const changes: Change[] = [];
  if (record.party !== party.account_id) {
    // Where no account was matched the id has no name, and the GSTIN from the read stands in for
    // it.
    const read = names.get(record.party) || record.supplier_gstin;
    changes.push({ field: 'supplier', read, saved: party.name });
  }
  if (!sameText(record.invoice_number, invoice.invoice_number))
    changes.push({ field: 'bill no.', read: record.invoice_number, saved: invoice.invoice_number.trim() });
  // The record's date is compared as it stands, so it must already be a plain day.
  if (record.invoice_date !== day(invoice.invoice_date))
    changes.push({ field: 'bill date', read: record.invoice_date, saved: day(invoice.invoice_date) });
  return changes;
}

/**
 * Gives the changes of one record line. A missing line gives a single removal and no field
 * changes; otherwise a changed item comes first, and the details are still compared after it.
 */
function lineChanges(
  read: BillReadRecordLine,
  line: BillLine | undefined,
  tax: BillTax,
  names: Names,
): Change[] {
  const { charge, product } = read;
  if (!line)
    return [{ field: charge ? 'charge removed' : 'line removed', read: read.description, saved: '' }];
  const saved = names.get(line.product_id) || line.name;
  // An empty product has no name and falls back to its empty id, so a line read without an item
  // shows '' as what was read.
  const other = { field: charge ? 'charge' : 'item', read: names.get(product) || product, saved };
  return [
    ...(line.product_id === product ? [] : [other]),
    ...(charge ? chargeChanges(read, line, tax) : detailChanges(read, line, tax)),
  ];
}

/**
 * Only the amount of a charge is compared: 80 read and 90 saved gives one change.
 */
function chargeChanges(read: BillReadRecordLine, line: BillLine, tax: BillTax): Change[] {
  return amountChange('charge amount', read.amount, lineRate(line, tax));
}

/**
 * Lists the differences of an item line in a fixed order: figures, GST, batch, then dates.
 */
function detailChanges(read: BillReadRecordLine, line: BillLine, tax: BillTax): Change[] {
  const figures = [
    ...amountChange('units', read.units, lineUnits(line)),
    ...amountChange('rate', read.rate, lineRate(line, tax)),
    ...amountChange('discount', read.discount, line.discount_amount),
  ];
  // A line read without an item is recorded with zero units and rate. Comparing those would report
  // figures the user never changed, so they are left out, while GST, batch and dates were taken
  // from the print and still count.
  return [
    ...(read.priced ? figures : []),
    ...amountChange('gst', read.gst, line.gst_rate),
    ...(sameText(read.batch, line.batch_number)
      ? []
      : [{ field: 'batch', read: read.batch, saved: batchText(line.batch_number) }]),
    ...dateChange('mfg', read.mfg, line.manufactured),
    ...dateChange('expiry', read.exp, line.expiry),
  ];
}

/**
 * The raw numbers decide whether there is a change; rounding is only for the text shown.
 */
function amountChange(field: string, read: number, saved: number): Change[] {
  return differ(read, saved) ? [{ field, read: amountText(read), saved: amountText(saved) }] : [];
}

function dateChange(field: string, read: string, saved: string): Change[] {
  return day(read) === day(saved) ? [] : [{ field, read: day(read), saved: day(saved) }];
}

/**
 * Such a line has no record entry, so its own type alone tells whether it is a charge.
 */
function addedLine(line: BillLine): Change {
  return { field: isChargeLine(line) ? 'charge added' : 'line added', read: '', saved: line.name };
}

/**
 * Ties the printed words to the item finally saved. A removed line counts as changed and has an
 * empty item, and whether the supplier sold it before is looked up for the saved item, not the one
 * first matched.
 */
function matchedItem(
  { description, code, hsn, match, product }: BillReadRecordLine,
  line: BillLine | undefined,
  bought: readonly string[],
): BillReadOutcome['items'][number] {
  const item_id = line?.product_id ?? '';
  return {
    description,
    code,
    hsn,
    item_id,
    item: line?.name ?? '',
    match,
    changed: !line || item_id !== product,
    bought: bought.includes(item_id),
  };
}
