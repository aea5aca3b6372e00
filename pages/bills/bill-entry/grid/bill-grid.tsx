/*
 * Lays the lines of a bill out in a grid and connects it with keys, focus and the dialog for goods
 * already received. Lines come in from the bill and changes go out through its sheet, so the state
 * held here is just which line the dialog is for and whether it is open. On each draw a
 * description of the lines is built for the key handling, and each row gets its own figures along
 * with settings shared by the rows. Figures for batches travel as text, which the cells split
 * again.
 */
import { type BillColumn, lineCellOrder, OPTIONAL_BILL_COLUMNS } from '@zarvo/bill-model/bill-columns';
import { type BillLine, isEmptyLine, isInwardType, isItemLine } from '@zarvo/bill-model/bill-line';
import { needsGodownChoice } from '@zarvo/bill-model/line-godowns';
import { useCallback, useMemo, useState } from 'react';
import { EntryGrid, type GridLayout, useGridLayout } from '~/entry/entry-grid';
import { type GridLines, handleGridKey, removeLine } from '~/entry/grid-keys';
import { useNextCell } from '~/entry/next-cell';
import { sameFields, useSteady, useUnchanged } from '~/kit/keyboard/unchanged';
import { useWorkingDate } from '~/runtime/working-date';
import type { BillGridProps, BillLinesState } from '../bill';
import { BillRow } from './bill-row';
import type { GridSettings } from './cells';
import { GoodsDialog } from './goods-dialog';
import { pendingUnits } from './linked-goods';

export function useBillLayout(columns: readonly BillColumn[]): GridLayout<BillColumn> {
  return useGridLayout(columns, 'item', 'amount');
}

/** The lines of a bill, typed by keys alone. What is typed is kept by the bill and not by the grid. */
export function BillGrid(props: BillGridProps) {
  const { bill, dated, columns, layout, shown, onShownChange, onActiveLine, godowns } = props;
  // Lines, totals and units left are taken out before the rest becomes the rows' settings. A
  // change in them alone then leaves sameFields with no difference to find.
  const { invoice, lines, totals: _, stray, batchCopies, submitting, unitsLeft, ...others } = bill;
  const { openGoods, savedId, ...context } = others;
  const { sheet, docType } = context;
  const today = useWorkingDate();
  const [goods, setGoods] = useState({ line: '', open: false });
  const showGoods = useCallback((line: string) => setGoods({ line, open: true }), []);
  const lineAt = (id: string) => lines.find(line => line.id === id);
  const gridLines: GridLines = {
    ids: lines.map(({ id }) => id),
    // An id whose line has gone counts as blank, and below it has no cells to enter.
    isBlank: id => {
      const line = lineAt(id);
      return !line || isEmptyLine(line);
    },
    columns: columns.map(({ key }) => key),
    enterCells: id => {
      const line = lineAt(id);
      if (!line) return [];
      const choosesGodown = godowns !== undefined && needsGodownChoice(line, godowns.stock, godowns.map);
      return lineCellOrder(line, docType, columns, choosesGodown, batchCopies.has(id));
    },
    mainCell: 'item',
    remove: sheet.removeLine,
  };
  const { goPast, goTo } = useNextCell(lines, gridLines);
  const settings: GridSettings = useUnchanged(
    { ...context, godowns, today, goPast, goTo, showGoods },
    sameFields,
  );
  // gridLines is built anew on each draw, so the rows get a steady function in place of one that
  // changes with it.
  const remove = useSteady((id: string) => removeLine(id, gridLines));

  // The godown column is offered when the bill has godowns, and the delivery column on purchases.
  const optional = useMemo(
    () =>
      OPTIONAL_BILL_COLUMNS.filter(
        ({ key }) => (key !== 'godown' || godowns) && (key !== 'delivery' || docType === 'PIN'),
      ),
    [godowns, docType],
  );
  // Stray lines are named by the number that the user sees, which is the place plus one.
  const strayLines = new Set(stray.map(({ number }) => number));
  return (
    <>
      <EntryGrid
        label="Bill lines"
        layout={layout}
        chooser={{ options: optional, shown, onChange: onShownChange }}
        lineIds={gridLines.ids}
        onKeyDown={event => {
          if (!submitting) handleGridKey(event, gridLines);
        }}
        onActiveLine={onActiveLine}
        row={place => {
          // A place beyond the last line draws nothing.
          const line = lines[place];
          return (
            line && (
              <BillRow
                layout={layout}
                line={line}
                number={place + 1}
                stray={strayLines.has(place + 1)}
                stock={stockFor(line, bill)}
                batchUnits={batchUnitsFor(line, bill)}
                batchDates={batchDatesOf(dated[place])}
                openGoods={pendingUnits(openGoods.get(line.id) ?? [])}
                settings={settings}
                onRemove={remove}
              />
            )
          );
        }}
      />
      <GoodsDialog
        open={goods.open}
        line={lineAt(goods.line)}
        lines={lines}
        savedId={savedId}
        docType={docType}
        party={invoice.party.account_id}
        sheet={sheet}
        onClose={() => setGoods({ ...goods, open: false })}
      />
    </>
  );
}

/**
 * Charges have no stock and give 0. On inward bills the chosen batch comes before the item's
 * total, and a batch with 0 stays 0 even if 30 are on hand, since only a missing figure falls
 * through.
 */
function stockFor(line: BillLine, { docType, masters, unitsLeft }: BillLinesState): number {
  if (!isItemLine(line)) return 0;
  const batch = line.batches.find(({ id }) => id === line.batch_id);
  if (!isInwardType(docType)) return unitsLeft(line, batch);
  return batch?.closing_stock ?? masters.get(line.product_id)?.quantity_on_hand ?? 0;
}

/**
 * The order matters, as the date cells read the first part as manufactured and the second as
 * expiry.
 */
function batchDatesOf(line: BillLine | undefined): string {
  return line ? `${line.manufactured},${line.expiry}` : '';
}

/**
 * Units of 4, 0 and 2 become "4,0,2", in the order of the line's batches, which batchOptions
 * relies on. Equal text also keeps the lookup's memo, where a new array would not.
 */
function batchUnitsFor(line: BillLine, { docType, unitsLeft }: BillLinesState): string {
  if (!isItemLine(line) || isInwardType(docType)) return '';
  return line.batches.map(batch => unitsLeft(line, batch)).join();
}
