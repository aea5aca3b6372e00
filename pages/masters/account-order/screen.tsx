/*
 * Shows the account types in their saved order and lets the user move them and save the result.
 * The query gives the saved types, `useRowEdits` holds the edited sequence over them, and
 * `typeRows` numbers that sequence afresh for the grid. A change in the grid goes back through
 * `orderAfter` as a list of ids, and a save sends the whole sequence.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import {
  type AccountType,
  listAccountTypes,
  saveAccountTypeOrder,
} from '@zarvo/native-contract/books/accounts/account-types';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { orderAfter, positionColumn } from '~/kit/edit-grid/row-order';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { formatCount } from '~/kit/figures/formats';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { accountsQuery } from '../account-queries';
import { type TypeRow, typeRows } from './model';

const TITLE = 'Setup Order (T.B)';
/**
 * One shared empty array, so that `types` stays the same value from render to render while the
 * list loads.
 */
const NO_TYPES: AccountType[] = [];
/** Only the places of the types change on this screen. */
const IDENTITY = {
  rowKey: ({ id }: AccountType) => id,
  titleOf: ({ name }: AccountType) => name,
  // No field of a type can be edited here, so two copies of one type count as the same and only
  // their sequence can differ.
  isSame: () => true,
};

const accountTypeOrderQuery = queryOptions({
  ...booksQuery(listAccountTypes),
  select: ({ data }) => data,
});

const SOURCE = {
  queryKey: accountTypeOrderQuery.queryKey,
  // Asks the books directly instead of taking the cached answer, and unwraps `data` so that it has
  // the same shape as the query's `select` gives.
  readNewest: async () => (await callBooks(listAccountTypes)).data,
};

const columns: EditGridColumn<TypeRow>[] = [
  positionColumn(),
  { key: 'name', title: 'Account type', width: 'minmax(14rem, 1fr)', value: ({ name }) => name },
  {
    key: 'accounts',
    title: 'Accounts',
    width: '6rem',
    numeric: true,
    value: ({ accounts }) => formatCount(accounts),
  },
];

export function Screen() {
  const { data: types = NO_TYPES, error, isPending } = useQuery(accountTypeOrderQuery);
  const { data: accounts } = useQuery(accountsQuery);
  const edits = useRowEdits(types, IDENTITY, SOURCE);
  // Places come from the edited sequence, not from the saved one, so they run from 1 without gaps
  // after each move. Until the accounts arrive, the counts show as 0.
  const rows = useMemo(() => typeRows(edits.rows, accounts ?? []), [edits.rows, accounts]);

  const save = () =>
    edits.save(
      [],
      async ({ kept }) => {
        // The ids of all kept types go in their new sequence, not just those that moved, since a
        // place is known only from its position in this list.
        await callBooks(saveAccountTypeOrder, { body: { ids: kept.map(({ id }) => id) } });
        return 'Order saved. The trial balance and final accounts follow it.';
      },
      '',
    );
  // A place is marked as changed when the saved list has another type there. With Cash and Bank
  // saved as 1 and 2, a swap puts Bank at 1, where `types[0]` is Cash, so both rows are marked.
  return (
    <EditGridScreen
      title={TITLE}
      help={`The order of the account types in the trial balance and the final accounts. ${keyText('moveRow')} moves the type under the cursor; or press Enter on its order, type the new position and press Enter. F3 saves.`}
      maxWidth="40rem"
      edits={edits}
      onSave={() => void save()}
      error={error}
      columns={columns}
      rows={rows}
      rowKey={({ id }) => id}
      reorder
      onRowsChange={after => edits.reorder(orderAfter(rows, after))}
      isChanged={(row, key) => key === 'position' && types[row.position - 1]?.id !== row.id}
      loading={isPending}
      emptyText="No account types."
      count={counted(rows.length, 'account type')}
      changedText="Order changed"
      legend={{ change: 'Type order', reorder: 'Move type' }}
    />
  );
}
