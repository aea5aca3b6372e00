import type { BillProblem, CheckedBill } from '@zarvo/bill-model/bill-checks';

/** A GSTIN, also one with a mistyped letter: no place begins with two digits. */
const LIKE_A_GSTIN = /^\d{2}[A-Z\d]{13}$/i;

/**
 * Doubts about a cash sale in whose head Enter was pressed once too often or too seldom: "credit" has become the
 * customer's name, so that nobody would owe for the goods, or the name or the GSTIN stands in the place.
 */
export function findNameDoubts(
  { payment_mode, party }: Pick<CheckedBill, 'payment_mode' | 'party'>,
  places: readonly { name: string }[] | undefined,
): BillProblem[] {
  if (payment_mode !== 'cash' || party.account_id) return [];
  const [name, place] = [party.name.trim(), party.place.trim()];
  if (name.length > 1 && 'credit'.startsWith(name.toLowerCase())) {
    const text = `The customer is called “${name}”, and the bill is for cash. Correct the payment, or save again to keep it.`;
    return [{ text, at: 'payment' }];
  }
  if (LIKE_A_GSTIN.test(place) && !party.gstin) {
    const text = `“${place}” stands in Place and looks like a GSTIN. Type it as GSTIN, or save again to keep it.`;
    return [{ text, at: 'place' }];
  }
  const isUnlisted = places && !places.some(listed => listed.name === place.toUpperCase());
  if (name || !place || !isUnlisted) return [];
  const text = `“${place}” is no listed place, and the bill has no name. Enter the name, or save again to do without.`;
  return [{ text, at: 'party' }];
}
