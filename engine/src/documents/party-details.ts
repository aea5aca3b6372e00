/*
 * Stores and reads the copy of a party's details that belongs to one document. Saving first checks
 * that the chosen account and address still exist, then updates the document's copy or inserts
 * one, and returns its id for the document to refer to. Ids that are null in the table are empty
 * strings once read, so they compare directly with those of a billed party.
 */
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import type { SavedParty } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, row, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { cleanGstin } from '@zarvo/values/gstin';
import type { Change } from '../writing/change';

/**
 * These names serve as fields of the party and as columns of the table alike: the blank check, the
 * written row and the query are all built from them.
 */
const TEXTS = [
  'name',
  'legal_name',
  'address_1',
  'address_2',
  'state_name',
  'mandal',
  'district',
  'place',
  'gstin',
  'state_code',
  'pincode',
  'aadhaar',
  'pan',
  'phone',
  'email',
] as const satisfies readonly (keyof BillParty)[];

/** A recipient that is blank in every field stands for none. */
export function isBlankParty(party: BillParty): boolean {
  // A chosen account counts even if all texts are blank. Spaces alone count as blank.
  return !party.account_id && TEXTS.every(field => !party[field].trim());
}

/**
 * Keeps the party as it is billed, in place of the copy that the document had; its licences are those of the
 * chosen address on that day.
 */
export function savePartyDetails(change: Change, party: BillParty, saved: string | null): string {
  // Comes before any write, so a party that is gone is refused with its saved copy untouched.
  requireAccount(change.database, party);
  const texts = Object.fromEntries(TEXTS.map(field => [field, party[field].trim()]));
  const row = {
    ...texts,
    gstin: cleanGstin(party.gstin),
    account_id: party.account_id || null,
    address_id: party.address_id || null,
  };
  const known = saved && readPartyDetails(change.database, saved);
  // With the address unchanged, the row is written without licences, so the saved ones stay even
  // if those of the address have changed since.
  if (saved && known && known.address_id === party.address_id) {
    change.update('invoice_party_details', saved, row);
    return saved;
  }
  const licenses = value(
    change.database,
    'SELECT licenses FROM accounts_addresses WHERE id = ?',
    party.address_id,
  );
  // Without an address, or without licences on it, an empty JSON object is stored, which keeps the
  // text parseable when it is read.
  const full = { ...row, licenses: typeof licenses === 'string' ? licenses : '{}' };
  if (!saved) return change.insert('invoice_party_details', full);
  change.update('invoice_party_details', saved, full);
  return saved;
}

/** Somebody else may have merged or deleted it since it was chosen. */
function requireAccount(database: BooksDatabase, { account_id, address_id, name }: BillParty): void {
  const who = name.trim() || 'The party';
  // An empty id means that none was chosen, and passes.
  if (account_id && !value(database, 'SELECT 1 FROM accounts_master WHERE id = ?', account_id)) {
    throw new Refusal(400, `${who} is not among the accounts any more. Choose the party again.`);
  }
  if (address_id && !value(database, 'SELECT 1 FROM accounts_addresses WHERE id = ?', address_id)) {
    throw new Refusal(400, `This address of ${who} is not there any more. Choose the party again.`);
  }
}

export function readPartyDetails(database: BooksDatabase, id: string): SavedParty | null {
  const found = row<SavedParty & { licenses: string }>(
    database,
    `SELECT id, coalesce(account_id, '') AS account_id, coalesce(address_id, '') AS address_id,
       ${TEXTS.join(', ')}, licenses
     FROM invoice_party_details WHERE id = ?`,
    id,
  );
  return found ? { ...found, licenses: JSON.parse(found.licenses) } : null;
}
