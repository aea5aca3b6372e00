import { queryOptions, useQuery } from '@tanstack/react-query';
import {
  type Charge,
  createCharge,
  listCharges,
  removeCharge,
  updateCharge,
} from '@zarvo/native-contract/books/charges/charges';
import { counted } from '@zarvo/values/format';
import { compareText } from '@zarvo/values/text-order';
import { useMemo } from 'react';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { isNewRow, newRowId } from '~/kit/edit-grid/new-row';
import { saveRows } from '~/kit/edit-grid/save-rows';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { formatCount } from '~/kit/figures/formats';
import { AddHint } from '~/kit/keyboard/key-hint';
import { accountsQuery, accountTypesQuery } from '~/masters/account-queries';
import { accountName } from '~/masters/account-rules';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { gstRatesQuery } from '~/stock/stock-queries';
import { chargeColumns, isPartyType } from './columns';
import { chargeBody, chargeIdentity, isChargeField, newCharge } from './model';
import styles from './screen.module.css';

const chargesQuery = queryOptions({ ...booksQuery(listCharges), select: ({ items }) => items });
const NO_CHARGES: Charge[] = [];
const NO_RATES: readonly number[] = [];
const SOURCE = {
  queryKey: chargesQuery.queryKey,
  readNewest: async () => (await callBooks(listCharges)).items,
};

/** What bills add or take off below their items. */
export function Screen() {
  const { data: charges = NO_CHARGES, error, isPending } = useQuery(chargesQuery);
  const edits = useRowEdits(charges, chargeIdentity, SOURCE);
  const { rows, isStruck } = edits;
  const columns = useChargeColumns();
  const saved = useMemo(() => new Map(charges.map(charge => [charge.id, charge])), [charges]);
  const homeless = rows.filter(row => !row.posting_account && !isStruck(row)).length;

  const save = () =>
    edits.save(columns, ({ unsaved }) =>
      saveRows({
        rows: unsaved,
        identity: chargeIdentity,
        isStruck,
        create: row => callBooks(createCharge, { body: chargeBody(row) }),
        update: row => callBooks(updateCharge, { parameters: { id: row.id }, body: chargeBody(row) }),
        remove: ({ id }) => callBooks(removeCharge, { parameters: { id } }),
        savedText: 'Charges saved.',
      }),
    );
  const toggleDelete = (row: Charge) => {
    if (!row.lines) return edits.toggleDelete(row);
    edits.say(`${row.name} is on ${counted(row.lines, 'bill line')} and cannot be deleted.`, true);
  };

  return (
    <EditGridScreen
      title="Add / Less Charges"
      help={<Help />}
      maxWidth="66rem"
      edits={edits}
      onSave={() => void save()}
      error={error}
      columns={columns}
      rows={rows}
      rowKey={chargeIdentity.rowKey}
      onRowsChange={edits.change}
      onAdd={() => edits.add(newCharge(newRowId()))}
      addLabel="Add charge"
      onToggleDelete={toggleDelete}
      isStruck={isStruck}
      isChanged={(row, key) =>
        isNewRow(row) || isStruck(row) || (isChargeField(key) && row[key] !== saved.get(row.id)?.[key])
      }
      loading={isPending}
      emptyText={
        <>
          No charges yet. <AddHint />
        </>
      }
      count={
        <>
          {counted(rows.length, 'charge')}
          {homeless > 0 && (
            <span className={styles.missing}>
              {' '}
              {formatCount(homeless)} without an account post to the bill book's account
            </span>
          )}
        </>
      }
      changedText="Changed"
      legend={{ add: 'Add', remove: 'Delete' }}
    />
  );
}

function useChargeColumns() {
  const { data: accounts } = useQuery(accountsQuery);
  const { data: types } = useQuery(accountTypesQuery);
  const { data: rates = NO_RATES } = useQuery(gstRatesQuery);
  return useMemo(() => {
    const parties = new Set(types?.flatMap(({ id, name }) => (isPartyType(name) ? id : [])));
    const options = (accounts ?? []).map(account => ({
      value: account.id,
      label: accountName(account),
      isParty: parties.has(account.account_type),
    }));
    return chargeColumns(
      options.sort((a, b) => compareText(a.label, b.label)),
      rates,
    );
  }, [accounts, types, rates]);
}

function Help() {
  return (
    <>
      <p>
        The charges a bill adds or deducts below its products: hamali, freight, round off, TCS. Each posts to
        its own account on the bill, so none lands in the sales or purchase account. An Add + GST charge
        carries GST at its own rate; Add and Less charges carry none. A bill adds a charge by its name, typed
        on a line ({keyText('addCharge')} lists them).
      </p>
      <p>
        A purchase's charges are part of what its goods cost, except those that post to an account of the
        balance sheet: TCS comes back. The account for freight is best with the Statement “Trading account”:
        the gross profit then stays right until the goods are sold.
      </p>
      <p>
        Move with the arrow keys, type or press Enter to change a field, Enter again to keep it.{' '}
        {keyText('new')} adds a charge, {keyText('delete')} marks an unused one to delete, {keyText('save')}{' '}
        saves.
      </p>
    </>
  );
}
