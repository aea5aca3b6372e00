/*
 * Merges one account into another, or tells beforehand what that would do. Both ways begin with
 * mergeableAccounts, which refuses a wrong pair, and both use sameAddresses and lackingDetails, so
 * the preview and the merge decide alike. The merge first settles the two account rows and the
 * equal addresses, then moves the references, joins postings that now meet in one account, and
 * only then deletes the emptied row. Amounts are signed paise, above zero in debit, until the
 * preview turns them into rupees.
 */
import type { AccountMergePreview } from '@zarvo/native-contract/books/accounts/account-merge';
import { type BooksDatabase, value, values } from '@zarvo/service/database';
import { ADDRESS_PATTERNS } from '@zarvo/values/address-patterns';
import { rupees } from '../figures/amounts';
import { shareChargesAnew } from '../journals/place-account';
import { post } from '../journals/post';
import { followMergedAccount } from '../linked-companies/consolidated-accounts';
import type { Change } from '../writing/change';
import { moveReferences } from '../writing/references';
import { lackingDetails } from './lacking-details';
import { type AccountPair, type MergeableAccount, mergeableAccounts } from './mergeable-accounts';
import { accountPhone, sameAddresses } from './same-addresses';
import { ensureDefaultAddress } from './save-address';

/** Moves all that is recorded against one account to another, without a change to any total, and deletes it. */
export function mergeAccounts(change: Change, pair: AccountPair): void {
  const { remove, keep } = mergeableAccounts(change.database, pair);
  // Read before the first write, since the phones and addresses it compares change below.
  const same = sameAddresses(change.database, pair);
  const opening = remove.opening + keep.opening;
  // The table has an amount without a sign and its side apart: -50,000 and 20,000 paise give
  // 30,000 in credit. At zero the kept account's side stays as it was.
  change.update('accounts_master', keep.id, {
    opening_balance: Math.abs(opening),
    ...(opening !== 0 && { opening_balance_type: opening > 0 ? 'debit' : 'credit' }),
    ...lackingDetails(change.database, pair),
  });
  // The account must not hold on to a default address while its addresses are deleted or handed
  // over.
  change.update('accounts_master', remove.id, { default_address_id: null });
  for (const [address, kept] of same) {
    if (!kept) continue;
    // Bills that name the duplicate must name the kept address before the duplicate goes.
    moveReferences(change, 'accounts_addresses', address, kept);
    change.delete('accounts_addresses', address);
  }
  // Has to come before the references move, as it finds the addresses by the removed account, and
  // after the update above: a kept account that just took over this phone needs no copy in each
  // address.
  keepPhone(change, pair);
  moveReferences(change, 'accounts_master', remove.id, keep.id);
  followMergedAccount(change, remove.id, keep.id);
  // Only after the move do two lines of one entry name the same account.
  joinPostings(change, keep.id);
  shareChargesAnew(change, keep.id);
  change.delete('accounts_master', remove.id);
  // Comes last, when the addresses that came along already belong to the kept account.
  ensureDefaultAddress(change, keep.id);
}

/** The removed account's phone stays with its addresses where the kept account has another. */
function keepPhone(change: Change, { remove, keep }: AccountPair): void {
  const phone = accountPhone(change.database, remove);
  // An address takes no number that its own form would refuse.
  if (phone === accountPhone(change.database, keep) || !ADDRESS_PATTERNS.phone.pattern.test(phone)) return;
  // Addresses with a number of their own keep it.
  change.updateWhere('accounts_addresses', { account: remove, phone: '' }, { phone });
}

/** A bill or note that posted to both accounts posts one sum, as it would when it is saved again. */
function joinPostings(change: Change, account: string): void {
  // Finds entries with more than one line for the account. Vouchers have no invoice and keep their
  // separate lines.
  const documents = values<string>(
    change.database,
    `SELECT invoice FROM ledger JOIN journal_master USING (entry)
     WHERE account = ? AND invoice IS NOT NULL GROUP BY entry HAVING count(*) > 1`,
    account,
  );
  for (const id of documents) post(change, { kind: 'invoice', id });
}

/** How many records name the account to remove. */
const COUNTS = {
  postings: 'SELECT count(*) FROM ledger WHERE account = @id',
  bills: `
    SELECT count(*) FROM (
      SELECT invoice FROM ledger JOIN journal_master USING (entry) WHERE account = @id AND invoice IS NOT NULL
      UNION SELECT id FROM invoice_master WHERE party_account = @id OR broker_account = @id
      UNION SELECT bill.id FROM invoice_party_details details
        JOIN invoice_master bill ON details.id IN (bill.party, bill.ship_to_party) WHERE account_id = @id)`,
  vouchers: `
    SELECT count(DISTINCT entry) FROM ledger JOIN journal_master USING (entry)
    WHERE account = @id AND invoice IS NULL`,
  cheques: 'SELECT count(*) FROM issued_cheques WHERE @id IN (bank_account, payee_account)',
  stock_entries: 'SELECT count(*) FROM inventory_movements WHERE party_account = @id',
  subaccounts: 'SELECT count(*) FROM ledger WHERE subaccount = @id',
  setup: `
    SELECT (SELECT count(*) FROM transaction_types WHERE @id IN (account, cash_account))
      + (SELECT count(*) FROM gst_accounts WHERE account = @id)
      + (SELECT count(*) FROM stock WHERE posting_account = @id)`,
  drafts: 'SELECT count(*) FROM entry_drafts WHERE instr(value, @id) > 0',
} as const;

/**
 * Writes nothing. The counts are of records that name the account to remove; those of the kept
 * account aren't included.
 */
export function previewMerge(database: BooksDatabase, pair: AccountPair): AccountMergePreview {
  const { remove, keep } = mergeableAccounts(database, pair);
  // Null stands for an address that will move, an id for one that the kept account already has.
  const same = [...sameAddresses(database, pair).values()];
  const count = (name: keyof typeof COUNTS) => Number(value(database, COUNTS[name], { id: remove.id }));
  return {
    remove: shown(remove),
    keep: shown(keep),
    opening_after: rupees(remove.opening + keep.opening),
    balance_after: rupees(remove.balance + keep.balance),
    taken: lackingDetails(database, pair),
    postings: count('postings'),
    bills: count('bills'),
    vouchers: count('vouchers'),
    cheques: count('cheques'),
    stock_entries: count('stock_entries'),
    addresses: same.filter(address => !address).length,
    same_addresses: same.filter(Boolean).length,
    subaccounts: count('subaccounts'),
    setup: count('setup'),
    drafts: count('drafts'),
  };
}

function shown(account: MergeableAccount): AccountMergePreview['keep'] {
  return { ...account, opening: rupees(account.opening), balance: rupees(account.balance) };
}
