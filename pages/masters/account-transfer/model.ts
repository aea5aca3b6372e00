import type { AccountMergePreview } from '@zarvo/native-contract/books/accounts/account-merge';
import { formatCount } from '~/kit/figures/formats';
import { formatAccountBalance } from '../account-rules';

type CountKey = Exclude<keyof AccountMergePreview, 'remove' | 'keep' | 'opening_after' | 'balance_after'>;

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

/** What moves, and how much of it. */
export function mergeCountLines(preview: AccountMergePreview): { label: string; text: string }[] {
  return COUNTS.filter(({ key }) => preview[key] !== 0).map(({ key, label, note }) => ({
    label,
    text: formatCount(preview[key]) + (note ? ` — ${note}` : ''),
  }));
}

export interface MergeRow {
  label: string;
  removed: string;
  kept: string;
  after: string;
  figure?: boolean;
}

export function mergeRows(preview: AccountMergePreview): MergeRow[] {
  const { remove, keep, opening_after, balance_after } = preview;
  const amounts = (label: string, removed: number, kept: number, after: number): MergeRow => ({
    label,
    removed: formatAccountBalance(removed),
    kept: formatAccountBalance(kept),
    after: formatAccountBalance(after),
    figure: true,
  });
  return [
    { label: 'Account', removed: remove.name, kept: keep.name, after: keep.name },
    { label: 'A/c type', removed: remove.type, kept: keep.type, after: keep.type },
    amounts('Opening', remove.opening, keep.opening, opening_after),
    amounts('Balance', remove.balance, keep.balance, balance_after),
  ];
}
