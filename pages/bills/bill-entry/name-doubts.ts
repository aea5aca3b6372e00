import type { BillProblem, CheckedBill } from '@zarvo/bill-model/bill-checks';
import type { BillLine } from '@zarvo/bill-model/bill-line';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { singleSpaced } from '@zarvo/values/format';
import { isRegistered } from '@zarvo/values/gstin';
import { onceEach } from '@zarvo/values/once-each';

/** A GSTIN, also one with a mistyped letter: no place begins with two digits. */
const LIKE_A_GSTIN = /^\d{2}[A-Z\d]{13}$/i;

interface KnownNames {
  places: readonly { name: string }[] | undefined;
  accounts: readonly Account[];
  /** The shop's own. */
  gstin: string;
}

/**
 * Doubts about a cash sale in whose head Enter was pressed once too often or too seldom: "credit" has become the
 * customer's name, so that nobody would owe for the goods, or the name or the GSTIN stands in the place. A buyer with a
 * GSTIN whose name was only typed couldn't claim the tax.
 */
export function findNameDoubts(
  { payment_mode, party }: Pick<CheckedBill, 'payment_mode' | 'party'>,
  lines: readonly Pick<BillLine, 'calculation_mode'>[],
  { places, accounts, gstin }: KnownNames,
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
  // The account would have GST added to a total that was typed.
  const mayChoose = isRegistered(gstin) && lines.every(line => line.calculation_mode === 'quantity');
  if (name && mayChoose && !isRegistered(party.gstin) && registeredNames(accounts).has(nameKey(name))) {
    const text = `“${name}” is a saved account with a GSTIN. Choose it by F2, or save again to keep the name.`;
    return [{ text, at: 'party' }];
  }
  const isUnlisted = places && !places.some(listed => listed.name === place.toUpperCase());
  if (name || !place || !isUnlisted) return [];
  const text = `“${place}” is no listed place, and the bill has no name. Enter the name, or save again to do without.`;
  return [{ text, at: 'party' }];
}

/** All that the accounts with a GSTIN are called. */
const registeredNames = onceEach((accounts: readonly Account[]): ReadonlySet<string> => {
  const registered = accounts.filter(({ addresses }) => addresses.some(({ gstin }) => isRegistered(gstin)));
  const names = registered.flatMap(account => [account.display_name, account.trade_name, account.legal_name]);
  return new Set(names.map(nameKey));
});

function nameKey(name: string): string {
  return singleSpaced(name).toLowerCase();
}
