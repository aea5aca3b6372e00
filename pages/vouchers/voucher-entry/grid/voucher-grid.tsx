/*
 * Joins the voucher's rows to the shared entry grid. It picks the columns, describes the lines to
 * the key handling, and gives each drawn row one shared settings record. Typing changes the rows
 * on every key, so what the rows receive is kept identical where possible; otherwise their memo
 * would not spare them a redraw.
 */
import { editableVoucherCells, isBankVoucher, isBlankVoucherRow } from '@zarvo/bill-model/voucher';
import { useMemo } from 'react';
import { EntryGrid, useGridLayout } from '~/entry/entry-grid';
import { type GridLines, handleGridKey, removeLine } from '~/entry/grid-keys';
import { useNextCell } from '~/entry/next-cell';
import { sameFields, useSteady, useUnchanged } from '~/kit/keyboard/unchanged';
import { voucherColumns } from '../columns';
import type { VoucherEntryState } from '../use-voucher';
import { type RowSettings, VoucherGridRow } from './voucher-row';

interface VoucherGridProps {
  entry: VoucherEntryState;
  /** Called when the focus comes into another row. */
  onActiveRow: (key: string) => void;
}

/** The rows of a receipt, payment or journal: one account each. */
export function VoucherGrid({ entry, onActiveRow }: VoucherGridProps) {
  const { header, value, growable, submitting, firstCell } = entry;
  const { sheet, kind, voucher, accountsById, accountsLoading, refreshLookups } = header;
  const { partyOptions: accountOptions } = header;
  const { rows } = value;
  // A voucher of another type still shows the cheque columns when a row carries a cheque number or
  // date, so recorded details stay visible.
  const hasCheques =
    isBankVoucher(voucher.transaction_type) ||
    rows.some(row => row.entry.cheque_number || row.entry.cheque_date);
  // Depends on a yes or no, not on the rows, so typing an amount leaves the columns as they are.
  const columns = useMemo(() => voucherColumns(kind, hasCheques), [kind, hasCheques]);
  const layout = useGridLayout(columns, 'account');

  const rowOf = (key: string) => rows.find(row => row.key === key);
  const gridLines: GridLines = {
    ids: rows.map(({ key }) => key),
    // A key whose row is gone counts as blank, and has no cells to enter below.
    isBlank: key => {
      const row = rowOf(key);
      return !row || isBlankVoucherRow(row.entry);
    },
    columns: columns.map(({ key }) => key),
    enterCells: key => {
      const row = rowOf(key);
      return row ? editableVoucherCells(row.entry, columns, row.isProposed) : [];
    },
    mainCell: 'account',
    remove: growable ? sheet.removeRow : undefined,
  };
  const { goPast } = useNextCell(rows, gridLines);
  // The record is built on each render, but the former one is handed on while its fields are the
  // same.
  const settings: RowSettings = useUnchanged(
    { sheet, kind, firstCell, accountOptions, accountsById, accountsLoading, refreshLookups, goPast },
    sameFields,
  );
  // A function with a lasting identity, though `gridLines` is new on each render.
  const remove = useSteady((key: string) => removeLine(key, gridLines));

  return (
    <EntryGrid
      label="Voucher rows"
      layout={layout}
      lineIds={gridLines.ids}
      onKeyDown={event => {
        // While the voucher is being submitted, the grid's keys do nothing.
        if (!submitting) handleGridKey(event, gridLines);
      }}
      onActiveLine={onActiveRow}
      row={place => {
        const row = rows[place];
        return (
          row && (
            <VoucherGridRow
              layout={layout}
              row={row}
              place={place}
              settings={settings}
              onRemove={growable ? remove : undefined}
            />
          )
        );
      }}
    />
  );
}
