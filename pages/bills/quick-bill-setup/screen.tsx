import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Link } from '@tanstack/react-router';
import { salePrice } from '@zarvo/bill-model/item-line';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import {
  getQuickBill,
  MOST_QUICK_BILL_ITEMS,
  NEW_QUICK_BILL,
  type QuickBillSetup,
  saveQuickBill,
} from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { useMemo, useRef, useState } from 'react';
import { twoDecimals } from '~/entry/grid-formats';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { orderAfter, positionColumn } from '~/kit/edit-grid/row-order';
import { formatReportQuantity } from '~/kit/figures/formats';
import { useFocusKept } from '~/kit/form/focus-after-saving';
import { changesOfForm, tellOverruled } from '~/kit/form/overruled';
import { useUnsavedEdits } from '~/kit/question/unsaved-edits';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { keyText } from '~/runtime/keyboard/key-text';
import { itemMastersQuery } from '~/stock/stock-queries';
import { quickBillBooks, quickBillQuery, soldInQuickBook } from '../quick-bill-books';
import { transactionTypesQuery } from '../transaction-types';
import { withOwnSetup } from './own-setup';
import styles from './screen.module.css';
import { SetupFields } from './setup-fields';

const TITLE = 'Quick Bill Setup';
const NOTHING: readonly never[] = [];
const NOTHING_CHANGED = { typed: NEW_QUICK_BILL, seen: NEW_QUICK_BILL };

interface SetupRow {
  id: string;
  position: number;
  item: StockItem | undefined;
  isSold: boolean;
}

/** What the quick bill lists, and how its bills are made and printed. */
export function Screen() {
  const setupQuery = useQuery(quickBillQuery);
  const items = useQuery(itemMastersQuery);
  const types = useQuery(transactionTypesQuery);
  const series = useQuery(refSeriesQuery);
  const { data: loaded = NEW_QUICK_BILL } = setupQuery;
  const edits = useSetupEdits(loaded);
  const { setup, change } = edits;
  const masters = useMemo(() => new Map(items.data?.map(item => [item.id, item])), [items.data]);
  const books = useMemo(
    () => quickBillBooks(series.data ?? NOTHING, types.data ?? NOTHING),
    [series.data, types.data],
  );
  const rows = setup.items.map((id, index): SetupRow => {
    const item = masters.get(id);
    return { id, position: index + 1, item, isSold: !item || soldInQuickBook(item, setup, books) };
  });
  const error = [setupQuery, items, types, series].find(query => query.error)?.error;
  const isLoading = setupQuery.isPending || items.isPending;

  return (
    <EditGridScreen
      title={TITLE}
      label="Quick bill items"
      help={<Help />}
      maxWidth="66rem"
      edits={edits}
      onSave={isLoading ? undefined : () => void edits.save(id => masters.has(id))}
      actions={
        <Link to="/transactions/quick-bill" className={toolbarButtonClass()}>
          Quick bill
        </Link>
      }
      choicesLabel="Quick bill setup"
      choices={
        !isLoading && (
          <SetupFields
            ref={edits.fields}
            {...{ setup, books, change }}
            items={items.data ?? NOTHING}
            disabled={edits.saving}
            onFull={() => edits.say(`The quick bill takes up to ${MOST_QUICK_BILL_ITEMS} items.`)}
          />
        )
      }
      beginsAtChoices
      intoGrid="Into the items"
      error={error}
      columns={COLUMNS}
      rows={rows}
      rowKey={({ id }) => id}
      reorder
      onRowsChange={after => change({ items: orderAfter(rows, after) })}
      onToggleDelete={({ id }) => change({ items: setup.items.filter(other => other !== id) })}
      removeLabel="Take off"
      isChanged={({ id, position }, key) => key === 'position' && loaded.items[position - 1] !== id}
      loading={isLoading}
      emptyText="No items yet: add the items the quick bill sells."
      count={`${rows.length} of up to ${MOST_QUICK_BILL_ITEMS} items`}
      changedText="Changed"
      legend={{ change: 'Type order', remove: 'Take off', reorder: 'Move item' }}
    />
  );
}

/** Keeps the user's changes, which lie over the newest set-up until they are saved. */
function useSetupEdits(loaded: QuickBillSetup) {
  const client = useQueryClient();
  const grid = useRef<HTMLDivElement>(null);
  const cursorKey = useRef('');
  const fields = useRef<HTMLFieldSetElement>(null);
  const [own, setOwn] = useState(NOTHING_CHANGED);
  const [saving, setSaving] = useState(false);
  useFocusKept(saving);
  const [message, setMessage] = useState<{ text: string; failed: boolean } | null>(null);
  const setup = withOwnSetup(loaded, own);
  const changed = JSON.stringify(setup) !== JSON.stringify(loaded);
  useUnsavedEdits(changed, { saving });

  return {
    grid,
    fields,
    cursorKey,
    savedKey: undefined,
    refusedKey: undefined,
    setup,
    changed,
    saving,
    message,
    focusGrid: () => grid.current?.focus({ preventScroll: true }),
    say: (text: string) => setMessage({ text, failed: true }),
    change: (patch: Partial<QuickBillSetup>) => {
      setMessage(null);
      setOwn(before => ({ typed: { ...withOwnSetup(loaded, before), ...patch }, seen: loaded }));
    },
    discard: () => {
      setMessage(null);
      setOwn(NOTHING_CHANGED);
    },
    /** Items that are gone from the books go from the set-up as well. */
    save: async (isKnown: (item: string) => boolean) => {
      const form = fields.current?.form;
      if (saving || !changed || !form) return;
      setSaving(true);
      try {
        const newest = await callBooks(getQuickBill);
        const { withOwnChanges, overruled } = changesOfForm(form);
        const merged = withOwnSetup(newest, own, withOwnChanges);
        const body = { ...merged, items: merged.items.filter(isKnown) };
        client.setQueryData(quickBillQuery.queryKey, await callBooks(saveQuickBill, { body }));
        setOwn(NOTHING_CHANGED);
        tellOverruled(overruled);
        setMessage({ text: 'Saved. Every device makes quick bills with this setup.', failed: false });
      } catch (error) {
        setMessage({ text: errorMessage(error), failed: true });
      }
      setSaving(false);
    },
  };
}

const COLUMNS: readonly EditGridColumn<SetupRow>[] = [
  positionColumn(),
  {
    key: 'item',
    title: 'Item',
    width: 'minmax(16rem, 1fr)',
    value: ({ item, isSold }) => {
      if (!item) return 'No longer in the books';
      return isSold ? item.name : `${item.name} (not sold in this book)`;
    },
    cellClass: ({ item, isSold }) => (item && isSold ? undefined : styles.missing),
  },
  {
    key: 'stock',
    title: 'Stock',
    width: '7rem',
    numeric: true,
    value: ({ item }) => formatReportQuantity(item?.quantity_on_hand ?? 0),
  },
  {
    key: 'price',
    title: 'Sale price',
    width: '8rem',
    numeric: true,
    value: ({ item }) => (item ? twoDecimals(salePrice(item).included) : ''),
  },
];

function Help() {
  return (
    <>
      <p>
        The items the quick bill lists, in order, and how its bills are made and printed. The setup is kept in
        the books, so every phone and computer makes quick bills with it.
      </p>
      <p>
        Add item adds one by its name (press Enter to take it). {keyText('moveRow')} moves an item, or press
        Enter on its order and type a new position; {keyText('delete')} takes it off. A bill starts at the
        item's sale price (3 A Items).
      </p>
      <p>
        Show on opening chooses the fields that show without asking; the rest show on More (
        {keyText('details')}). A bill made on a device that edits through the main device prints on the main
        device's printer without a dialog: choose that printer here on the main device (its default printer
        when none is chosen), with the layout and copies. {keyText('save')} saves.
      </p>
    </>
  );
}
