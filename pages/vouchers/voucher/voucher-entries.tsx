import { useQuery } from '@tanstack/react-query';
import { Link } from '@tanstack/react-router';
import { money } from '@zarvo/bill-model/document-text';
import type { VoucherPurpose } from '@zarvo/bill-model/voucher-summary';
import type { AccountingVoucher, SavedJournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { useMemo } from 'react';
import { type LineColumn, LineTable } from '~/kit/document/line-table';
import { accountsQuery } from '~/masters/account-queries';
import { accountBalanceText } from '~/masters/account-rules';
import { inventoryCategoriesQuery } from '~/stock/stock-queries';

interface VoucherEntriesProps {
  entries: AccountingVoucher['entries'];
  purpose: VoucherPurpose;
}

/** Both sides of the voucher, with what each account stands at by now. */
export function VoucherEntries({ entries, purpose }: VoucherEntriesProps) {
  const { data: accounts } = useQuery(accountsQuery);
  const hasCategories = entries.some(entry => entry.category_id);
  const { data: categories } = useQuery({ ...inventoryCategoriesQuery, enabled: hasCategories });
  const columns = useMemo(() => {
    const byId = new Map(accounts?.map(account => [account.id, account]));
    const categoryNames = new Map(categories?.map(({ id, name }) => [id, name]));
    const text = (key: string, title: string, of: (entry: SavedJournalEntry) => string) =>
      entries.some(of)
        ? [{ key, title, phoneLate: true, yields: 1, wrap: key === 'narration', cell: of }]
        : [];
    const listed: LineColumn<SavedJournalEntry>[] = [
      {
        key: 'account',
        title: 'Account',
        tone: 'key',
        fill: true,
        // Enter on the line follows the link, so that Tab needn't stop at each.
        cell: ({ account, account_name }) => (
          <Link to="/accounts/$accountId" params={{ accountId: account }} tabIndex={-1}>
            {account_name || account}
          </Link>
        ),
      },
      ...text('subaccount', 'Subaccount', entry => entry.subaccount_name || entry.subaccount),
      ...text('manufacturer', 'Manufacturer', entry => entry.company_name),
      ...text('category', 'Category', ({ category_id: id }) => categoryNames.get(id) ?? id),
      ...text('narration', 'Narration', entry => entry.narration),
      {
        key: 'debit',
        title: 'Debit',
        numeric: true,
        tone: purpose === 'payment' ? 'key' : 'normal',
        cell: ({ debit }) => money(debit),
      },
      {
        key: 'credit',
        title: 'Credit',
        numeric: true,
        tone: purpose === 'receipt' ? 'key' : 'normal',
        cell: ({ credit }) => money(credit),
      },
      {
        key: 'balance',
        title: 'Balance now',
        help: 'The account balance today, including later entries',
        numeric: true,
        tone: 'muted',
        late: true,
        cell: ({ account }) => accountBalanceText(byId.get(account)),
      },
    ];
    return listed;
  }, [entries, purpose, accounts, categories]);
  return (
    <LineTable
      label="Voucher entries"
      columns={columns}
      rows={entries}
      heldFigure={purpose === 'payment' ? 'debit' : 'credit'}
      inSight="balance"
      rowKey={({ id }, index) => id || String(index)}
    />
  );
}
