/*
 * Shows one item's opening lots in an edit grid and saves them as a whole. The product in the
 * search picks the item; its stored lots, or its batches where there are none, become the loaded
 * rows that useRowEdits tracks changes against. Rows not struck out feed the columns, the total
 * and the checks. A save runs lotProblems first and sends the kept rows once nothing is wrong.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import {
  type OpeningLots,
  readOpeningLots,
  saveOpeningLots,
} from '@zarvo/native-contract/books/opening-stock/opening-lots';
import { counted } from '@zarvo/values/format';
import { useMemo, useState } from 'react';
import { ToolButton } from '~/kit/document/tool-button';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { formatReportQuantity } from '~/kit/figures/formats';
import { AddHint } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { ItemSelect } from '../item-select';
import { updateLot } from '../stock-operations';
import { itemMastersQuery } from '../stock-queries';
import { lotColumns } from './columns';
import {
  blankLot,
  isLotCellChanged,
  isUsedLot,
  type LotRow,
  lotIdentity,
  lotProblems,
  lotRows,
  lotUse,
  savedLot,
  sumQuantities,
} from './model';
import { AppStockOpeningStockRoute as Route } from './route';
import styles from './screen.module.css';

const NO_ITEMS: StockItem[] = [];
/**
 * Kept outside the component so that lots is the same array on each render without data; a new one
 * would make the loaded rows be worked out again every time.
 */
const NO_LOTS: OpeningLots = { declared_quantity: 0, allocated_quantity: 0, difference: 0, lots: [] };

/** What an item had in stock when the year began, batch by batch. */
export function Screen() {
  const { product, group = '' } = Route.useSearch();
  const navigate = useNavigate();
  const isCopy = isReadOnlyRuntime(useRuntime());
  const { data: items = NO_ITEMS } = useQuery(itemMastersQuery);
  // Made even with no product, since the key and the reader are needed below; enabled keeps it
  // from running then.
  const lotsQuery = booksQuery(readOpeningLots, { parameters: { id: product } });
  const { data, error, isPending } = useQuery({ ...lotsQuery, enabled: product !== '' });
  const { declared_quantity: declared, lots, ...stored } = data?.data ?? NO_LOTS;
  const item = items.find(({ id }) => id === product);

  // Empty while pending, so that the batches don't stand in for lots that are still on their way.
  // Once they are read, an item without lots falls back to its batches, also when the items arrive
  // later.
  const loaded = useMemo(
    () => (isPending ? [] : lotRows(lots, item?.batches ?? [])),
    [isPending, lots, item],
  );
  const edits = useRowEdits(loaded, lotIdentity, {
    queryKey: lotsQuery.queryKey,
    // Goes through lotRows as the loaded rows do, so both have the same keys. The lots are read
    // again, but the batches are those of the item at hand.
    readNewest: async () => lotRows((await lotsQuery.queryFn()).data.lots, item?.batches ?? []),
    choices: ['product'],
  });
  const [editedItem, setEditedItem] = useState(product);
  // Done while rendering, so React renders again before showing the result. Otherwise rows typed
  // for one item could stay on under the next, and save sends them to the product now in the
  // search.
  if (editedItem !== product) {
    setEditedItem(product);
    edits.discard();
  }
  // A struck lot leaves the grid as well as the total and the checks. Striking one of two lots of
  // a used batch therefore lowers what the batch opens with.
  const rows = useMemo(() => edits.rows.filter(row => !edits.isStruck(row)), [edits.rows, edits.isStruck]);
  // The columns hold on to these rows for the quantity check, so they are rebuilt whenever a row
  // changes; stale rows would hide a second lot of the same batch.
  const columns = useMemo(() => lotColumns(rows, loaded), [rows, loaded]);
  const [current, setCurrent] = useState<LotRow>();
  // Rounded to six decimals, so that 0.1 and 0.2 add up to 0.3.
  const total = sumQuantities(rows);
  /** Nothing can be changed until the stored lots are there: a save would put others in their place. */
  const canChange = data !== undefined && !isCopy;

  // The grid hands over the whole list, and the edited row is the first object that is not among
  // the current rows. Column setters must therefore return a copy: a row changed in place would
  // not be noticed. Its key then gives its index for updateLot.
  const change = (after: readonly LotRow[]) => {
    edits.say('');
    const changed = after.find(row => !rows.includes(row));
    const index = rows.findIndex(({ key }) => key === changed?.key);
    if (changed) edits.change(updateLot(rows, index, changed));
  };
  // A lot with bill or stock lines stays, and the message says why. A new lot has 0 lines, so it
  // can be removed.
  const remove = (row: LotRow) => {
    if (isUsedLot(row)) {
      return edits.say(`${lotUse(row)}; it stays in the opening stock (change its quantity instead).`, true);
    }
    edits.say('');
    edits.toggleDelete(row);
  };
  const save = () => {
    if (!canChange) return;
    // Repeats the quantity check over whole batches, as typing does not check a batch that is
    // split over several lots. Date problems also show up here, such as an expiry before the
    // manufacturing date.
    const problems = lotProblems(rows, loaded);
    if (problems.length > 0) return edits.say(problems.join(' '), true);
    void edits.save(
      columns,
      async ({ kept }) => {
        // Sends the kept lots together, unchanged ones too, because they replace what is stored.
        // savedLot drops the fields that serve the grid: key, lines, out and on_hand.
        await callBooks(saveOpeningLots, { parameters: { id: product }, body: kept.map(savedLot) });
        return `Opening stock saved.${group && ` (${keyText('back')} returns to the group)`}`;
      },
      '',
    );
  };
  // Both the key and the button exist only when a group is given, so groupId is not empty here.
  // The item goes along in the search.
  const leave = () => {
    const search = product ? { item: product } : {};
    void navigate({ to: '/stock/groups/$groupId', params: { groupId: group }, search });
  };
  useScreenKeys({
    back: group ? { run: leave, label: 'Back to group', when: ({ element }) => element === null } : undefined,
  });

  return (
    <EditGridScreen
      title="Opening Stock"
      label="Opening batches"
      help={<Help />}
      maxWidth="64rem"
      edits={edits}
      readOnly={!canChange}
      onSave={product ? save : undefined}
      actions={group && <ToolButton job="back" label="Back to group" onClick={leave} />}
      choicesLabel="Item"
      beginsAtChoices={!product}
      intoGrid={product ? 'Into the batches' : undefined}
      outOfGrid={product && !edits.changed ? 'Next item' : undefined}
      choices={
        <>
          <ItemSelect
            width="28rem"
            value={product}
            disabled={edits.changed || edits.saving}
            begins={!product}
            onChoose={id =>
              void navigate({ to: '/stock/opening-stock', search: { product: id }, replace: true })
            }
          />
          {item && (
            <div className={styles.figures}>
              <span>In stock {formatReportQuantity(item.quantity_on_hand)}</span>
              {data && <span>Opening {formatReportQuantity(declared)}</span>}
              {stored.difference !== 0 && !edits.changed && (
                <span className={styles.difference}>
                  Batches hold {formatReportQuantity(stored.allocated_quantity)},{' '}
                  {formatReportQuantity(Math.abs(stored.difference))}{' '}
                  {stored.difference > 0 ? 'short' : 'over'}
                </span>
              )}
            </div>
          )}
        </>
      }
      error={error}
      columns={columns}
      rows={product ? rows : []}
      rowKey={lotIdentity.rowKey}
      startKey={product}
      onRowsChange={change}
      onAdd={() => {
        // Clears an earlier message, which would otherwise stand beside the new row.
        edits.say('');
        edits.add(blankLot());
      }}
      addLabel="Add batch"
      onToggleDelete={remove}
      removeLabel="Remove"
      isChanged={(row, key) =>
        edits.unsaved.has(row.key) &&
        isLotCellChanged(
          row,
          loaded.find(lot => lot.key === row.key),
          key,
        )
      }
      onActiveChange={setCurrent}
      loading={product !== '' && isPending}
      emptyText={<EmptyText product={product} readOnly={!canChange} />}
      count={
        product && (
          <>
            {counted(rows.length, 'batch')} · total {formatReportQuantity(total)}
            {current && isUsedLot(current) && (
              <span className={styles.use}>
                {lotUse(current)}: number and dates fixed, opening at least{' '}
                {formatReportQuantity(current.out)}
              </span>
            )}
          </>
        )
      }
      changedText={`Opening ${formatReportQuantity(declared)} → ${formatReportQuantity(total)} · stock change ${signed(total - declared)}`}
      legend={{ add: 'Add batch', remove: 'Remove', back: group ? 'Back to group' : undefined }}
    />
  );
}

/**
 * Adds the plus that the format leaves out: from 10 to 12 shows +2. Zero gets no sign.
 */
function signed(quantity: number): string {
  return (quantity > 0 ? '+' : '') + formatReportQuantity(quantity);
}

/**
 * The hint for adding is left out when nothing can be changed, which includes the time before the
 * lots are read.
 */
function EmptyText({ product, readOnly }: { product: string; readOnly: boolean }) {
  if (!product) return 'Choose an item to see and change its opening stock.';
  return <>No opening batches. {!readOnly && <AddHint />}</>;
}

/**
 * This text repeats rules that the columns, remove and lotProblems enforce, so a change to one of
 * them needs a change here.
 */
function Help() {
  return (
    <>
      <p>
        An item's opening stock by batch: the batch, its manufacturing and expiry dates (DD/MM/YYYY) and the
        quantity. Leave the batch blank for stock that has no batch number: it is the item's No batch, which
        has no dates. The opening price is set on the item's packing line in its group; godown opening stock
        in Stock Transfer / Godowns (3 J).
      </p>
      <p>
        A batch already on bills, goods in / out or damages is printed on them: its number and dates cannot
        change, it cannot be removed, and its quantity cannot be less than has gone out of it (Gone out; On
        hand is what it holds now). Opened from a group ({keyText('openingStock')}), {keyText('back')} returns
        to it.
      </p>
      <p>
        Choose the item, then move down into the batches. Type or press Enter to change a field;{' '}
        {keyText('new')} adds a batch, {keyText('delete')} removes one, {keyText('save')} saves. Saving
        replaces the item's opening batches and changes its stock by the difference. {keyText('focusFilters')}{' '}
        then goes to the next item.
      </p>
    </>
  );
}
