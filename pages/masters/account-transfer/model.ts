/*
 * Turns the preview that the books give of a merge into texts: the lines of counts, the rows of
 * the comparison and the wording of the question. Nothing is added up here, as the figures after
 * the merge come with the preview. The functions keep no state, so the same preview gives the same
 * texts.
 */
import type {
  AccountMergePreview,
  MergedAccount,
  MergedDetails,
} from '@zarvo/native-contract/books/accounts/account-merge';
import { CUSTOMER_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { formatCount } from '~/kit/figures/formats';
import { formatAccountBalance } from '../account-rules';

/**
 * Names the fields that are left once the accounts, the amounts after the merge and the taken
 * details are excluded. A count added to the contract joins this type by itself, but is shown only
 * when `COUNTS` lists it.
 */
type CountKey = Exclude<
  keyof AccountMergePreview,
  'remove' | 'keep' | 'opening_after' | 'balance_after' | 'taken'
>;

const COUNTS: readonly { key: CountKey; label: string; note?: string }[] = [
  { key: 'postings', label: 'Postings' },
  { key: 'bills', label: 'Bills' },
  { key: 'vouchers', label: 'Vouchers' },
  { key: 'cheques', label: 'Cheques' },
  { key: 'stock_entries', label: 'Stock entries' },
  { key: 'addresses', label: 'Addresses', note: 'become further addresses' },
  { key: 'same_addresses', label: 'Same addresses', note: 'folded into the kept address' },
  { key: 'subaccounts', label: 'Subaccounts' },
  { key: 'setup', label: 'Book / GST setup', note: 'now posts to the kept account' },
  { key: 'drafts', label: 'Drafts' },
];

/** What a merge moves, and how much of it. */
export function mergeCountLines(preview: AccountMergePreview): { label: string; text: string }[] {
  // The lines keep the sequence of `COUNTS`. One address gives “1 — become further addresses”, and
  // a count of 0 gives no line.
  return COUNTS.filter(({ key }) => preview[key] !== 0).map(({ key, label, note }) => ({
    label,
    text: formatCount(preview[key]) + (note ? ` — ${note}` : ''),
  }));
}

const DETAILS: readonly { key: keyof MergedDetails; label: string }[] = [
  { key: 'trade_name', label: 'business name' },
  { key: 'city', label: 'town' },
  { key: 'area', label: 'area' },
  { key: 'phone', label: 'phone' },
  { key: 'email', label: 'e-mail' },
  { key: 'pan', label: 'PAN' },
  { key: 'account_group', label: 'group' },
  { key: 'representative', label: 'representative' },
];

/** What the question before the merge says: afterwards the user can't go back any more. */
export function mergeDetail({ remove, keep, taken }: AccountMergePreview): string {
  // Only details with a value in `taken` are named, each after its label, such as “town Tenali”.
  // When there are none, `gets` is false and the filter below drops its sentence.
  const details = DETAILS.filter(({ key }) => taken[key]).map(({ key, label }) => `${label} ${taken[key]}`);
  const moves = `Everything recorded against ${remove.name} moves to ${keep.name}, and ${remove.name} is deleted.`;
  const gets = details.length > 0 && `${keep.name} also gets what it lacks: ${details.join(', ')}.`;
  return [moves, gets, leftOutText(remove, keep), 'This cannot be undone.'].filter(Boolean).join(' ');
}

/** A party that is both buys and sells: the lists of one side leave out an account whose type names only the other. */
function leftOutText(remove: MergedAccount, keep: MergedAccount): string {
  // Compares the type names of the two accounts: a side is lost when its list has the removed
  // account's type but not the kept one's. Purchases are looked at before sales, and the first
  // side that fits gives the warning.
  const losing = [
    { types: SUPPLIER_TYPES, lists: 'purchases', reports: 'suppliers' },
    { types: CUSTOMER_TYPES, lists: 'sales', reports: 'customers' },
  ].find(({ types }) => types.includes(remove.type) && !types.includes(keep.type));
  // The empty text is dropped by the filter in `mergeDetail`, so no gap is left in the question.
  if (!losing) return '';
  return `${keep.name} stays a ${keep.type}: its ${losing.lists} are missing from the reports on ${losing.reports} until its type is “Customer - Supplier”.`;
}

export interface MergeRow {
  label: string;
  removed: string;
  kept: string;
  after: string;
  /**
   * Set for rows of amounts, so that the table can style them as figures.
   */
  figure?: boolean;
}

export function mergeRows(preview: AccountMergePreview): MergeRow[] {
  const { remove, keep, opening_after, balance_after } = preview;
  // Amounts above zero are debit here: 350 becomes ₹350.00 Dr and -400 becomes ₹400.00 Cr.
  const amounts = (label: string, removed: number, kept: number, after: number): MergeRow => ({
    label,
    removed: formatAccountBalance(removed),
    kept: formatAccountBalance(kept),
    after: formatAccountBalance(after),
    figure: true,
  });
  // The kept account's name and type stand in the last column too, because the merge leaves both
  // as they are.
  return [
    { label: 'Account', removed: remove.name, kept: keep.name, after: keep.name },
    { label: 'A/c type', removed: remove.type, kept: keep.type, after: keep.type },
    amounts('Opening', remove.opening, keep.opening, opening_after),
    amounts('Balance', remove.balance, keep.balance, balance_after),
  ];
}
