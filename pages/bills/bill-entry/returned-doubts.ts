/*
 * Compares a changed bill with its saved form and asks the books for its returns only if the
 * party, the date or the units changed in a way that could leave them behind. What comes back is
 * turned into questions, each tied to the field to go to. Returns are matched to items by product
 * id, not by line, because one item may stand in several lines.
 */
import type { BillDraft } from '@zarvo/bill-model/bill-draft';
import { type BillLine, isItemLine, roundQuantity, unitsOfLines } from '@zarvo/bill-model/bill-line';
import { CASH_PARTY_NAME } from '@zarvo/bill-model/bill-payload';
import { linesFromSaved } from '@zarvo/bill-model/saved-bill';
import { type BillReturn, listBillReturns } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { cleanGstin } from '@zarvo/values/gstin';
import type { AskedDoubt } from '~/entry/use-entry-save';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { callBooks } from '~/runtime/books/call-books';
import { returnsStay } from '../bill-returns';

interface ChangedBill {
  invoice: Pick<BillDraft, 'party' | 'invoice_date'>;
  lines: readonly BillLine[];
}

/**
 * Doubts about a saved bill that leaves its returns behind: with another party, from before its new date, or with more goods
 * than it has now.
 */
export async function askReturned(bill: ChangedBill, saved: SavedInvoice): Promise<AskedDoubt[]> {
  const isMoved = isOtherParty(bill.invoice.party, saved.party_details);
  const fewer = fewerUnits(bill.lines, linesFromSaved(saved));
  // Dates are compared as text, which works for year-month-day; the slice cuts off a time. Only a
  // later date matters, as an earlier one can't newly overtake a return. Otherwise this is empty,
  // and no date sorts before an empty string, so returnedBefore finds nothing.
  const dated = bill.invoice.invoice_date > saved.invoice_date.slice(0, 10) ? bill.invoice.invoice_date : '';
  // Most edits that can't affect a return end here, without a call to the books.
  if (!isMoved && !dated && !fewer.length) return [];
  const { data } = await callBooks(listBillReturns, {
    parameters: { id: saved.id },
    answerWithinMs: DOUBT_ANSWER_MS,
  });
  return [
    ...returnedDoubts(data, isMoved ? nameOf(bill.invoice.party) : '', fewer),
    ...returnedBefore(data, dated),
  ];
}

/**
 * A return without a date is passed over, and one on the bill's new date itself raises no doubt.
 */
function returnedBefore(returns: readonly BillReturn[], dated: string): AskedDoubt[] {
  const before = returns.filter(({ date = '' }) => date !== '' && date < dated);
  if (!before.length) return [];
  const text = `Goods came back before the bill's new date. ${returnsStay(before)} Save again if that is right.`;
  return [{ field: 'date', text }];
}

/**
 * An item whose units went down, with the units the bill has now.
 */
interface FewerUnits {
  product: string;
  name: string;
  units: number;
  /** The id of the item's line; empty where none is left. */
  line: string;
}

/**
 * The question about the party comes first and concerns all the returns; those about items name
 * only the returns that hold the item.
 */
function returnedDoubts(
  returns: readonly BillReturn[],
  movedTo: string,
  fewer: readonly FewerUnits[],
): AskedDoubt[] {
  if (!returns.length) return [];
  const moved = movedTo && {
    field: 'party',
    text: `The bill goes to ${movedTo} now. ${returnsStay(returns)} Save again if that is right.`,
  };
  const doubts = fewer.flatMap(({ product, name, units, line }) => {
    const of = returns.filter(({ goods }) => goods.some(({ product_id }) => product_id === product));
    // Adds up the item over all returns, rounding at each step so that fractions don't drift. If a
    // bill went from 10 units to 4, 6 returned raise a doubt and 3 or 4 don't.
    const back = of
      .flatMap(({ goods }) => goods)
      .filter(({ product_id }) => product_id === product)
      .reduce((sum, { quantity }) => roundQuantity(sum + quantity), 0);
    const text = `More of ${name} was returned than the bill has now. ${returnsStay(of)} Save again if that is right.`;
    return back > units ? { field: line, text } : [];
  });
  return moved ? [moved, ...doubts] : doubts;
}

/** The items of which the bill has fewer units than it was saved with. */
function fewerUnits(lines: readonly BillLine[], saved: readonly BillLine[]): FewerUnits[] {
  const unitsOf = (of: readonly BillLine[], product: string) =>
    unitsOfLines(of.filter(line => isItemLine(line) && line.product_id === product));
  // Each saved item is counted once, however many lines it has. Items that are new on the bill are
  // left out, as they can't have become fewer.
  const products = new Map(saved.filter(isItemLine).map(({ product_id, name }) => [product_id, name]));
  return [...products].flatMap(([product, name]) => {
    const units = unitsOf(lines, product);
    const line = lines.find(({ product_id }) => product_id === product)?.id ?? '';
    return units < unitsOf(saved, product) ? { product, name, units, line } : [];
  });
}

/** Without an account a party is its GSTIN, or else its name. */
function isOtherParty(one: BillParty, other: BillParty): boolean {
  // An account on just one side already makes it another party, even when the names agree.
  if (one.account_id || other.account_id) return one.account_id !== other.account_id;
  const [gstin, otherGstin] = [cleanGstin(one.gstin), cleanGstin(other.gstin)];
  return gstin ? gstin !== otherGstin : nameOf(one).toUpperCase() !== nameOf(other).toUpperCase();
}

/**
 * A blank name becomes the cash party's name, so changing one into the other isn't a change of
 * party.
 */
function nameOf(party: BillParty): string {
  return party.name.trim() || CASH_PARTY_NAME;
}
