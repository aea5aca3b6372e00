import type { AccountGroup } from '@zarvo/native-contract/books/account-groups/account-groups';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { counted } from '@zarvo/values/format';
import { statementLabels } from '../account-rules';
import type { GroupingRow } from './model';

interface BooksOfGroups {
  accounts: readonly Account[];
  types: readonly { id: string; statement: string }[];
  groups: readonly AccountGroup[];
}

const STATEMENTS: Readonly<Record<string, readonly string[]>> = {
  asset: ['balance_sheet'],
  liability: ['balance_sheet'],
  income: ['trading', 'profit_loss'],
  expense: ['trading', 'profit_loss'],
};

/**
 * Names accounts whose new group doesn't move them to another statement; empty for none. Whoever puts an expense into a
 * group of assets expects it in the balance sheet, but where an account stands is up to its type and its own choice.
 */
export function accountsStaying(
  grouped: readonly GroupingRow[],
  { accounts, types, groups }: BooksOfGroups,
): string {
  const known = new Map(accounts.map(account => [account.id, account]));
  const statementOf = (row: GroupingRow) => {
    const own = known.get(row.id)?.financial_statement ?? '';
    return own in statementLabels ? own : (types.find(({ id }) => id === row.type)?.statement ?? '');
  };
  const staying = grouped.filter(row => {
    const expected = STATEMENTS[groups.find(({ name }) => name === row.group)?.classification ?? ''];
    const label = statementLabels[statementOf(row)];
    return expected && label && !expected.includes(statementOf(row));
  });
  const [first, ...others] = staying;
  if (!first) return '';
  return others.length
    ? `${first.name} and ${counted(others.length, 'other')} stay in their statements: their types and Statement in 2 A decide that, not their groups.`
    : `${first.name} stays under ${statementLabels[statementOf(first)]}: its type and Statement in 2 A decide that, not its group.`;
}
