/*
 * Draws one voucher row, choosing a cell for each column from a table keyed by the column's key.
 * The cells keep no draft of their own: they show the row's entry and send each change to the
 * sheet under the row's key, from where it returns as a new row. Values common to all rows arrive
 * in one settings record, so the memo can skip rows whose own props are unchanged.
 */
import { amountSideOfKind, isBlankVoucherRow, type VoucherKind } from '@zarvo/bill-model/voucher';
import { memo, type ReactNode } from 'react';
import type { EntryColumn } from '~/entry/column-fit';
import { EntryGridRow, type GridLayout } from '~/entry/entry-grid';
import { GRID_CELL_CLASS } from '~/entry/grid-cells';
import { NumberCell } from '~/entry/number-cell';
import { TextCell } from '~/entry/text-cell';
import { Lookup } from '~/kit/choose/lookup';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { ACCOUNTS_ADDED_IN, type AccountOption, accountLookupColumns } from '~/masters/account-lookup';
import { SuggestionInput } from '~/masters/suggestion-input';
import type { FirstCell } from '../use-voucher';
import type { VoucherRow } from '../voucher-draft-value';
import type { VoucherSheet } from '../voucher-sheet';

const ACCOUNT_PANEL_PX = 640;

/** What all rows share. It is another record only when a part of it has changed. */
export interface RowSettings {
  /**
   * Every change to a row goes through this; the cells never alter the entry that they were given.
   */
  readonly sheet: VoucherSheet;
  readonly kind: VoucherKind;
  readonly firstCell: FirstCell;
  readonly accountOptions: readonly AccountOption[];
  readonly accountsById: ReadonlyMap<string, AccountOption>;
  readonly accountsLoading: boolean;
  readonly refreshLookups: (reason: 'open' | 'miss') => void;
  /** Once the row is drawn anew, the focus goes on behind this cell. */
  readonly goPast: (row: string, cell: string) => void;
}

interface RowProps {
  /**
   * Its `key` names the row in every update, whereas `place` serves numbering, ids and focus and
   * shifts when a row above is removed.
   */
  row: VoucherRow;
  /** The row's place, from 0. */
  place: number;
  settings: RowSettings;
}

interface VoucherGridRowProps extends RowProps {
  layout: GridLayout;
  /**
   * Undefined when rows may not be removed.
   */
  onRemove: ((key: string) => void) | undefined;
}

/** A row of the voucher. It is drawn anew only when what it shows has changed, however many rows there are. */
export const VoucherGridRow = memo(function VoucherGridRow({
  layout,
  onRemove,
  ...props
}: VoucherGridRowProps) {
  const { row, place } = props;
  return (
    <EntryGridRow
      layout={layout}
      id={row.key}
      number={place + 1}
      blank={isBlankVoucherRow(row.entry)}
      cell={column => CELLS[column.key]?.({ ...props, label: cellLabel(column, place) })}
      onRemove={onRemove}
    />
  );
});

/**
 * Place 0 of a column titled Debit reads "Debit, row 1", which tells apart cells of the same
 * column.
 */
function cellLabel({ title }: EntryColumn, place: number): string {
  return `${title}, row ${place + 1}`;
}

type CellProps = RowProps & { label: string };

/**
 * A column whose key has no entry here draws an empty cell, since the lookup is optional. A new
 * column therefore needs its renderer added under the same key.
 */
const CELLS: Readonly<Record<string, (props: CellProps) => ReactNode>> = {
  account: props => <AccountCell {...props} />,
  narration: ({ row, place, settings, label }) => (
    <SuggestionInput
      kind="narration"
      data-cell="narration"
      data-autofocus={beginsAt('narration', place, settings)}
      aria-label={label}
      className={GRID_CELL_CLASS}
      value={row.entry.narration}
      onValueChange={narration => settings.sheet.updateRow(row.key, { narration })}
    />
  ),
  // The single amount column stands for one side, fixed by the voucher's kind. If that side is
  // debit, typing 500 stores debit 500 and credit 0; clearing the amount leaves both at 0.
  amount: ({ row, place, settings, label }) => {
    const side = amountSideOfKind(settings.kind);
    const other = side === 'debit' ? 'credit' : 'debit';
    return (
      <NumberCell
        id={`entry-${side}-${place}`}
        cell="amount"
        label={label}
        value={row.entry[side]}
        onValue={amount => settings.sheet.updateRow(row.key, { [side]: amount, [other]: 0 })}
      />
    );
  },
  // Called as a plain function, not as a component, with the side to edit first and the opposite
  // one second.
  debit: props => sideCell(props, 'debit', 'credit'),
  credit: props => sideCell(props, 'credit', 'debit'),
  cheque: ({ row, settings, label }) => (
    <TextCell
      cell="cheque"
      label={label}
      capitals
      value={row.entry.cheque_number ?? ''}
      onText={cheque_number => settings.sheet.updateRow(row.key, { cheque_number })}
    />
  ),
  chequeDate: ({ row, settings, label }) => (
    <DateInput
      data-cell="chequeDate"
      when="near"
      aria-label={label}
      className={GRID_CELL_CLASS}
      value={row.entry.cheque_date ?? ''}
      onChange={({ target }) => settings.sheet.updateRow(row.key, { cheque_date: target.value })}
    />
  ),
};

/**
 * The attribute counts by being present, so an empty string turns it on and undefined leaves it
 * out. Only the first row of a new voucher can get it, and only in the cell named by the settings.
 */
function beginsAt(cell: FirstCell, place: number, { sheet, firstCell }: RowSettings): '' | undefined {
  return cell === firstCell && place === 0 && !sheet.edit ? '' : undefined;
}

/** The cell for the debit or the credit of a row: an amount stands on one side only. */
function sideCell(
  { row, place, settings, label }: CellProps,
  side: 'debit' | 'credit',
  other: 'debit' | 'credit',
): ReactNode {
  // With credit 200, typing debit 500 stores 500 and 0. Typing debit 0 spreads the number 0, which
  // adds no field, so the credit of 200 stays: passing through an empty debit cell can't wipe the
  // other side.
  return (
    <NumberCell
      id={`entry-${side}-${place}`}
      cell={side}
      label={label}
      value={row.entry[side]}
      onValue={amount => settings.sheet.updateRow(row.key, { [side]: amount, ...(amount && { [other]: 0 }) })}
    />
  );
}

/**
 * The label falls back from the known account to the name stored in the row and then to the bare
 * id, so a row stays readable while accounts load or when its account isn't in the map.
 */
function AccountCell({ row, place, settings, label }: CellProps) {
  const { account, name } = row.entry;
  const { sheet, accountsById, goPast } = settings;
  return (
    <Lookup
      id={`entry-account-${place}`}
      data-cell="account"
      data-autofocus={beginsAt('account', place, settings)}
      aria-label={label}
      className={GRID_CELL_CLASS}
      options={settings.accountOptions}
      columns={accountLookupColumns}
      addedIn={ACCOUNTS_ADDED_IN}
      panelWidth={ACCOUNT_PANEL_PX}
      loading={settings.accountsLoading}
      placeholder={place === 0 && !account ? 'Type an account name (F2 lists all)' : ''}
      value={account}
      label={accountsById.get(account)?.label || name || account}
      onSelect={option => {
        // The choice is stored before the focus is asked to move, because the next cell is found
        // once the row has been drawn with its new account.
        sheet.chooseAccount(row.key, option.value, option.label);
        goPast(row.key, 'account');
      }}
      onClear={() => sheet.updateRow(row.key, { account: '', name: '', subaccount: '', subaccount_name: '' })}
      onRefresh={settings.refreshLookups}
    />
  );
}
