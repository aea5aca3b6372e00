import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { groupBy } from '@zarvo/values/group-by';
import { isRegistered } from '@zarvo/values/gstin';
import { nameWithoutPlace } from '@zarvo/values/ledger-name';
import { isTypeAmong } from '@zarvo/values/party-types';
import { addAmounts } from './amounts';
import { billTaxFor } from './bill-tax';
import { isPlainAmountLine, isReceivedNoteType } from './note';
import { isBlankNoteLine } from './note-lines';

interface NoteDoubt {
  /** The field of the note's head where it is put right. */
  at: string;
  text: string;
}

/**
 * In trade the buyer writes debit notes too, but GST knows those of the seller alone: one on the wrong side files a sale
 * that there never was, or claims input tax that nobody has charged.
 */
const WRONG_SIDES: Readonly<Record<string, { types: readonly string[]; isWhat: string }>> = {
  DNI: {
    types: ['Supplier'],
    isWhat: 'is a supplier. What he owes back is a credit note received, or a purchase return.',
  },
  DNR: {
    types: ['Customer', 'Farmer'],
    isWhat: 'is a customer. What you owe back is a credit note issued, or a sales return.',
  },
};

/** What looks mistyped in the head of a note: told once, and taken by the next save. */
export function findNoteDoubts(
  { invoice_type: type, invoice_number, party }: NoteDocument,
  /** The name of the type that the party's account has; empty for none. */
  accountType: string,
): NoteDoubt[] {
  const side = WRONG_SIDES[type];
  const doubts: NoteDoubt[] = [];
  if (side && isTypeAmong(side.types, accountType)) {
    const name = nameWithoutPlace(party.name, party.place);
    doubts.push({ at: 'party', text: `${name} ${side.isWhat} Save again to keep this debit note.` });
  }
  if (isReceivedNoteType(type) && isRegistered(party.gstin) && !invoice_number.trim()) {
    const paper = type === 'OPN' ? 'bill' : 'note';
    const text = `Type the number that the supplier's ${paper} has: his GST return lists it by that. Save again if it has none.`;
    doubts.push({ at: 'number', text });
  }
  return doubts;
}

/**
 * GST that doesn't fit the party's state. On a note that the shop issues, it keeps the whole month's GSTR-1 from being
 * filed; on one that came, the input tax is claimed as another one than the supplier has paid.
 */
export function findStateDoubts(
  { invoice_type: type, party, is_igst }: NoteDocument,
  companyState: string,
): NoteDoubt[] {
  const { isIgst, hasGstin } = billTaxFor(party, companyState, is_igst);
  const isReceived = isReceivedNoteType(type);
  if (isIgst === is_igst || (isReceived && !hasGstin)) return [];
  const name = nameWithoutPlace(party.name, party.place);
  const meant = isIgst
    ? `${name} is in another state, which makes it IGST.`
    : `${name} is in the shop's own state, which makes it CGST and SGST.`;
  const answer = isReceived
    ? 'Save again if the paper has it otherwise.'
    : 'GSTR-1 cannot be filed otherwise. Save again to leave it for later.';
  return [{ at: 'gst', text: `${meant} ${answer}` }];
}

interface KeyedLine {
  readonly key: string;
  readonly item: NoteLine;
}

/**
 * Where a note of the shop to a registered party raises at one GST rate what it lowers at another, which GSTR-1 doesn't
 * take either; by the keys of the lines.
 */
export function findMixedDoubts(
  { invoice_type: type, party }: NoteDocument,
  lines: readonly KeyedLine[],
): { line: string; text: string }[] {
  if (isReceivedNoteType(type) || !isRegistered(party.gstin)) return [];
  const taxed = lines.filter(({ item }) => item.tax_rate > 0 && !isPlainAmountLine(item));
  return Array.from(groupBy(taxed, ({ item }) => item.tax_rate)).flatMap(([rate, ofRate]) => {
    const sum = ofRate.reduce((total, { item }) => addAmounts(total, item.taxable_amount), 0);
    const lowered = ofRate.find(({ item }) => item.taxable_amount < 0);
    if (sum >= 0 || !lowered) return [];
    const text = `What has ${rate}% GST comes to less than nothing, and GSTR-1 cannot be filed with that. Make two notes: what raises the price, and what lowers it. Save again to leave it for later.`;
    return [{ line: lowered.key, text }];
  });
}

/** Lines with a GST rate that no return takes, by their keys; `rates` are empty as long as they aren't known. */
export function findRateDoubts(
  lines: readonly KeyedLine[],
  rates: readonly number[],
): { line: string; text: string }[] {
  const filled = lines.filter(({ item }) => !isBlankNoteLine(item));
  return filled.flatMap(({ key, item }, index) => {
    if (!rates.length || rates.includes(item.tax_rate) || isPlainAmountLine(item)) return [];
    const text = `Line ${index + 1}: GST has no rate of ${item.tax_rate}%. Correct it, or save again to keep it.`;
    return [{ line: key, text }];
  });
}
