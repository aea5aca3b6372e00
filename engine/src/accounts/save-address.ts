import type { AddressFields } from '@zarvo/native-contract/books/accounts/account-addresses';
import type { AccountFields } from '@zarvo/native-contract/books/accounts/accounts';
import { row, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { ADDRESS_PATTERNS } from '@zarvo/values/address-patterns';
import { cleanGstin, correctedPan, gstinStateCode } from '@zarvo/values/gstin';
import { normalizePlace } from '@zarvo/values/ledger-name';
import type { Change } from '../writing/change';

type CheckedField = keyof typeof ADDRESS_PATTERNS;
const CHECKED_FIELDS = Object.keys(ADDRESS_PATTERNS) as CheckedField[];

/** What an address mostly shares with its account. */
export type Contact = Pick<AccountFields, 'phone' | 'city'>;

export function createAddress(change: Change, account: string, address: AddressFields): string {
  const id = change.insert('accounts_addresses', { account, ...addressRow(address) });
  ensureDefaultAddress(change, account);
  return id;
}

export function updateAddress(change: Change, id: string, account: string, address: AddressFields): void {
  const saved = row<Pick<AddressFields, CheckedField>>(
    change.database,
    `SELECT ${CHECKED_FIELDS.join(', ')} FROM accounts_addresses WHERE id = ? AND account = ?`,
    id,
    account,
  );
  if (!saved) throw new Refusal(404, 'This address was deleted meanwhile. Choose another.');
  const now = addressRow(address, saved);
  const gstins = { before: saved.gstin, now: now.gstin };
  change.update('accounts_addresses', id, { ...now, pan: correctedPan(now.pan, gstins) });
  leadPan(change, account, gstins);
}

/** Corrects the GSTIN of an address by itself, with all that follows from it. */
export function correctPartyGstin(change: Change, id: string, gstin: string): void {
  const saved = row<Pick<AddressFields, 'gstin' | 'state_code' | 'pan'> & { account: string }>(
    change.database,
    'SELECT account, gstin, state_code, pan FROM accounts_addresses WHERE id = ?',
    id,
  );
  if (!saved) return;
  const gstins = { before: saved.gstin, now: gstin };
  const state_code = gstinStateCode(gstin) || saved.state_code;
  change.update('accounts_addresses', id, { gstin, state_code, pan: correctedPan(saved.pan, gstins) });
  leadPan(change, saved.account, gstins);
}

/** The account has the PAN of its GSTIN, and statements tell that of the account first. */
function leadPan(change: Change, account: string, gstins: Parameters<typeof correctedPan>[1]): void {
  const pan = value<string>(change.database, 'SELECT pan FROM accounts_master WHERE id = ?', account) ?? '';
  const corrected = correctedPan(pan, gstins);
  if (corrected !== pan) change.update('accounts_master', account, { pan: corrected });
}

/**
 * Bills take phone and place from the address. One that has the same as its account never meant another: it follows
 * when that is corrected, and leaves the phone to the account from then on.
 */
export function leadAddresses(change: Change, account: string, before: Contact, now: Contact): void {
  const addresses = rows<{ id: string; phone: string; place: string }>(
    change.database,
    'SELECT id, phone, place FROM accounts_addresses WHERE account = ?',
    account,
  );
  const city = normalizePlace(before.city);
  const hasMoved = now.city.trim() !== '' && normalizePlace(now.city) !== city;
  const hasNewPhone = now.phone.trim() !== before.phone.trim();
  for (const { id, phone, place } of addresses) {
    change.update('accounts_addresses', id, {
      ...(hasNewPhone && phone && phone === before.phone.trim() && { phone: '' }),
      ...(hasMoved && place && normalizePlace(place) === city && { place: now.city }),
    });
  }
}

/** An account with addresses has one of them as its default: the first, until another is chosen. */
export function ensureDefaultAddress(change: Change, account: string): void {
  const first = value(
    change.database,
    `SELECT min(address.id) FROM accounts_addresses address JOIN accounts_master owner ON owner.id = address.account
     WHERE owner.id = ? AND owner.default_address_id IS NULL`,
    account,
  );
  if (typeof first === 'string') change.update('accounts_master', account, { default_address_id: first });
}

function addressRow(
  { licenses, ...typed }: AddressFields,
  saved: Partial<Pick<AddressFields, CheckedField>> = {},
) {
  const gstin = cleanGstin(typed.gstin);
  const address = { ...typed, gstin, state_code: gstinStateCode(gstin) || typed.state_code };
  for (const field of CHECKED_FIELDS) {
    const value = address[field];
    const { pattern, title } = ADDRESS_PATTERNS[field];
    // What was saved before there was a check can be saved again.
    if (value && value !== saved[field] && !pattern.test(value)) throw new Refusal(400, `${title}.`);
  }
  return { ...address, licenses: JSON.stringify(licenses) };
}
