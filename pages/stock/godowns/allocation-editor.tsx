/*
 * Edits how the quantity of one stock entry is divided over godowns and pools. Row edits are kept
 * apart from the loaded allocations until saving, which checks the lines as a whole and then sends
 * them to the books one by one. What is still unassigned is worked out from the lines on each
 * render, and it also fills the quantity of a new line. The editor closes only after all calls
 * have succeeded.
 */
import type { QueryKey } from '@tanstack/react-query';
import {
  createStockAllocation,
  type Godown,
  listStockSources,
  removeStockAllocation,
  type StockAllocation,
  type TradeChannel,
  updateStockAllocation,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { formatDate } from '@zarvo/values/format';
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { EditGrid } from '~/kit/edit-grid/edit-grid';
import { isNewRow, newRowId } from '~/kit/edit-grid/new-row';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { Button } from '~/kit/fields/button';
import { formatReportQuantity } from '~/kit/figures/formats';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { whenEditsMayGo } from '~/kit/question/unsaved-edits';
import { toast } from '~/kit/toast/toast';
import { callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import styles from './godowns.module.css';
import {
  allocationProblem,
  type EntryLine,
  godownChoices,
  inSavingOrder,
  poolChannelOptions,
  poolLabel,
  quantityToPlace,
  stockSourceKey,
  stockSourceTypeLabels,
} from './model';

interface AllocationEditorProps {
  /**
   * Its quantity is signed: below zero the goods went out. The facts above the grid show it
   * without the sign.
   */
  entry: EntryLine;
  godowns: readonly Godown[];
  /** The key of the query whose answer the entry is from. */
  queryKey: QueryKey;
  product: string;
  onClose: () => void;
}

/**
 * Outside the component, so the row edits get the same functions on each render.
 */
const IDENTITY = {
  rowKey: ({ id }: StockAllocation) => id,
  titleOf: () => 'a line',
  // Compares just the three values that the grid can edit. A new editable column has to be added
  // here too, or a change in it alone would count as none.
  isSame: (row: StockAllocation, loaded: StockAllocation) =>
    row.location === loaded.location &&
    row.trade_channel === loaded.trade_channel &&
    row.quantity === loaded.quantity,
  whenGone: (row: StockAllocation) => row,
};

/** Says which godown and which pool the goods of one stock entry went to. */
export function AllocationEditor({ entry, godowns, queryKey, product, onClose }: AllocationEditorProps) {
  const { source_type, source_id, allocations, quantity } = entry;
  const readOnly = isReadOnlyRuntime(useRuntime());
  const edits = useRowEdits(allocations, IDENTITY, {
    queryKey,
    // The books answer with all sources of the product, so the entry is found again by its key. An
    // entry that is no longer among them counts as having no allocations.
    readNewest: async () => {
      const { data } = await callBooks(listStockSources, { query: { product } });
      return data.find(other => stockSourceKey(other) === entry.id)?.allocations ?? [];
    },
    choices: ['view', 'product'],
  });
  const { changed, saving, message, isStruck } = edits;
  // Struck lines leave the grid, the sum and the check at once, though the books hear of them only
  // on saving.
  const lines = edits.rows.filter(row => !isStruck(row));
  const left = quantityToPlace(entry, lines);
  const columns = useMemo(() => allocationColumns(entry, godowns), [entry, godowns]);
  // Filled by the grid, so that the screen's key for a new line adds it the grid's own way.
  const addRow = useRef<() => void>(null);

  // Proposes what is still unassigned. With 4 left the line starts at 4; with 2 too many assigned,
  // `left` is -2 and it starts at 0, which the cell shows as blank.
  const add = () =>
    edits.add({
      id: newRowId(),
      source_type,
      source_id,
      location: '',
      trade_channel: '',
      quantity: Math.max(0, left),
    });
  // Checks the lines together first, since a fault in the division can't be seen in a single cell.
  // Nothing is sent while there is a problem.
  const save = async () => {
    const problem = allocationProblem(entry, lines);
    if (problem) return edits.say(problem, true);
    let isSaved = false;
    await edits.save(
      columns,
      async ({ unsaved }) => {
        // Removals go first, so that the books meet the other lines without the ones that are to
        // go.
        for (const { id } of unsaved.filter(isStruck)) {
          await callBooks(removeStockAllocation, { parameters: { id } });
        }
        const kept = unsaved.filter(row => !isStruck(row));
        // The order is worked out against the saved allocations. Each call waits for the one
        // before, so this order is also the one the books see. The id is kept out of the body: for
        // a new row it is only a local one, and for a saved one it goes as a parameter.
        for (const { id, ...body } of inSavingOrder(kept, allocations)) {
          if (isNewRow({ id })) await callBooks(createStockAllocation, { body });
          else await callBooks(updateStockAllocation, { parameters: { id }, body });
        }
        // Reached only when no call has thrown.
        isSaved = true;
        return '';
      },
      '',
    );
    // The save above can come back without having run to its end, so the flag decides, and the
    // editor stays open with what was typed.
    if (!isSaved) return;
    toast.success('Stock locations saved');
    onClose();
  };
  // Asks about unsaved edits before closing, for the button and the key alike.
  const leave = () => whenEditsMayGo(onClose);
  // A read-only session keeps just the way back. While saving, all three keys are off, so the
  // lines can't change under the running calls.
  useScreenKeys({
    back: { run: leave, label: 'Back to the entries', enabled: !saving },
    ...(!readOnly && {
      save: { run: () => void save(), enabled: changed && !saving },
      new: { run: () => addRow.current?.(), label: 'Add line', enabled: !saving },
    }),
  });
  // An effect event sees the current `edits` without being a dependency, so the grid is focused
  // once on opening and not after each edit.
  const begin = useEffectEvent(() => edits.focusGrid());
  useEffect(() => begin(), []);

  return (
    <section aria-label="Stock locations of the entry" className={styles.editor}>
      <div className={styles.facts}>
        <strong>
          {stockSourceTypeLabels[source_type]} {entry.reference}
        </strong>
        {entry.date && <span>{formatDate(entry.date)}</span>}
        <span>
          {quantity < 0 ? 'Out' : 'In'} {formatReportQuantity(Math.abs(quantity))}
        </span>
        <span className={left > 0 ? styles.left : left < 0 ? styles.over : undefined}>
          Not assigned {formatReportQuantity(left)}
        </span>
      </div>
      <EditGrid
        label="Stock locations"
        columns={columns}
        rows={lines}
        rowKey={IDENTITY.rowKey}
        gridRef={edits.grid}
        addRef={addRow}
        readOnly={readOnly || saving}
        onRowsChange={edits.change}
        onAdd={add}
        onToggleDelete={edits.toggleDelete}
        onSave={() => void save()}
        isChanged={row => edits.unsaved.has(row.id)}
        addLabel="Add line"
        removeLabel="Remove"
        belowRem={24}
        emptyText={
          readOnly ? 'Not assigned to a godown.' : `Not assigned to a godown. (${keyText('new')} adds a line)`
        }
      />
      <div className={styles.buttons}>
        {!readOnly && (
          <Button
            look="primary"
            disabled={!changed || saving}
            onClick={() => void save()}
            {...shortcutProps('save')}
          >
            {saving ? 'Saving…' : 'Save'} <KeyHint job="save" />
          </Button>
        )}
        <Button disabled={saving} onClick={leave}>
          Back <KeyHint job="back" />
        </Button>
        {message && (
          <span role="alert" className={styles.message}>
            {message.text}
          </span>
        )}
      </div>
    </section>
  );
}

function allocationColumns(
  { trade_channel: own }: EntryLine,
  godowns: readonly Godown[],
): EditGridColumn<StockAllocation>[] {
  const places = godownChoices(godowns);
  // An empty pool stands for the entry's own. If the entry has one, the empty option names it;
  // otherwise the options stay as they are.
  const pools = poolChannelOptions.map(option =>
    option.value || !own ? option : { value: option.value, label: `Entry's (${poolLabel(own)})` },
  );
  // Narrows the select's text to a channel by looking it up among the options, so no cast is
  // needed.
  const isPool = (text: string): text is TradeChannel => pools.some(({ value }) => value === text);
  return [
    {
      key: 'location',
      title: 'Godown',
      width: 'minmax(14rem, 1fr)',
      edit: 'select',
      value: ({ location }) => location,
      options: () => places,
      set: (row, location) => ({ ...row, location }),
    },
    {
      key: 'pool',
      title: 'W/R',
      width: '13rem',
      edit: 'select',
      passedBy: true,
      value: ({ trade_channel }) => trade_channel,
      options: () => pools,
      // A text that is not among the options leaves the row as it was.
      set: (row, text) => (isPool(text) ? { ...row, trade_channel: text } : row),
    },
    {
      key: 'quantity',
      title: 'Quantity',
      width: '9rem',
      numeric: true,
      edit: 'number',
      // Zero is edited as an empty cell, so a quantity can be typed without first deleting a 0.
      value: ({ quantity }) => (quantity ? String(quantity) : ''),
      display: ({ quantity }) => (quantity ? formatReportQuantity(quantity) : ''),
      // Commas are dropped before reading, so "1,250" becomes 1250. An empty text reads as 0 and
      // is refused like "-3" or letters. Quantities stay above zero for outgoing goods too, as the
      // direction is told by the entry.
      set: (row, text) => {
        const quantity = Number(text.replaceAll(',', ''));
        return Number.isFinite(quantity) && quantity > 0
          ? { ...row, quantity }
          : { error: 'Enter a quantity more than zero.' };
      },
    },
  ];
}
