import type { BillParty } from '@zarvo/native-contract/books/document-fields';

/** The value from which on a bill has to say who bought and where he lives (rule 46 of the GST rules). */
const NAMED_FROM = 50_000;

/**
 * Sentences on what the bill doesn't say of its buyer. They are told before it is saved, and keep nobody from saving.
 * `whereto` leads to the fields for it.
 */
export function buyerNotices(
  type: string,
  party: BillParty,
  net: number,
  whereto = 'Type them above.',
): string[] {
  const isNamed = party.account_id !== '' || (party.name.trim() !== '' && party.place.trim() !== '');
  if (type !== 'SIN' || isNamed || net < NAMED_FROM) return [];
  return [`A bill of ₹50,000 or more has to show the name and the place of who bought. ${whereto}`];
}
