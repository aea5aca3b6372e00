/*
 * Shows the register of damaged and broken stock and says how one entry is typed, saved and
 * deleted. The screen hands the search of its route to the period register, along with a query for
 * the entries and a view built from them. The work object carries the rules for a single entry: an
 * empty id marks a new one, which is created, and an entry with an id is updated.
 */
import {
  createStockAdjustment,
  listStockAdjustments,
  removeStockAdjustment,
  type StockAdjustment,
  updateStockAdjustment,
} from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { counted, formatDate } from '@zarvo/values/format';
import { useAddHint } from '~/kit/keyboard/key-hint';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import type { EntryWork } from '../entry-register';
import { PeriodRegister } from '../period-register';
import { formatStockChange } from '../stock-entries';
import { AdjustmentFields } from './adjustment-fields';
import { adjustmentColumns } from './columns';
import { adjustmentsView, blankAdjustment } from './model';
import { AppStockAdjustmentsRoute as Route } from './route';

/**
 * Stands outside the component, so the register gets the same function on each render.
 */
const viewOf = (entries: readonly StockAdjustment[], find: string) =>
  adjustmentsView(entries, find, adjustmentColumns);

export function Screen() {
  return (
    <PeriodRegister
      title="Damages / Breaks"
      help={<Help />}
      prefix="adjustments"
      search={Route.useSearch()}
      entriesOf={query => booksQuery(listStockAdjustments, { query })}
      viewOf={viewOf}
      findPlaceholder="Product, batch, note…"
      table={adjustmentColumns}
      dateOf={({ adjustment_date }) => adjustment_date}
      emptyText="No damages or breaks in this period."
      addHint={useAddHint()}
      status={({ count, totals }) =>
        `${counted(count, 'entry')} · stock change ${formatStockChange(totals.change ?? 0)}`
      }
      jumpText={entry => entry.item_name}
      blank={blankAdjustment}
      work={WORK}
    />
  );
}

/**
 * The blank entry is left out here because the screen hands it to the register separately.
 */
const WORK: Omit<EntryWork<StockAdjustment>, 'blank'> = {
  addLabel: 'Add',
  titleOf: ({ id }) => (id ? 'Change entry' : 'New entry'),
  // The sign is taken from the entry as it was opened, so typing another sign doesn't switch the
  // fields midway.
  fields: (entry, change, opened) => (
    <AdjustmentFields entry={entry} isFound={opened.quantity_change > 0} onChange={change} />
  ),
  // Only zero is refused: both -3 and 3 may be saved.
  canSave: entry => entry.quantity_change !== 0,
  // A new entry has no id, so the created one comes from the answer and the register can put its
  // cursor there. For a change, `laid_over` is the saved entry as the list knows it, sent beside
  // the typed values. The answer is spread after the id.
  save: async (entry, laid_over) => {
    const { id } = entry;
    if (!id) return { id: (await callBooks(createStockAdjustment, { body: entry })).data };
    const edit = { parameters: { id }, body: { ...entry, laid_over } };
    return { id, ...(await callBooks(updateStockAdjustment, edit)) };
  },
  savedText: 'Saved',
  deleteQuestion: ({ quantity_change, item_name, adjustment_date }) =>
    `Delete the entry of ${formatStockChange(quantity_change)} ${item_name} on ${formatDate(adjustment_date)}? The stock comes back.`,
  remove: ({ id }) => callBooks(removeStockAdjustment, { parameters: { id } }),
  removedText: () => 'Deleted; the stock is back',
};

function Help() {
  return (
    <p>
      Stock lost to damage, breakage or leakage. The quantity is taken out of stock (of the chosen batch),
      also when it is typed with a minus. What a count finds too much is entered as goods in, without party
      and number, in Goods In / Out (1 P). {keyText('new')} adds an entry on the line above the register,
      Enter changes the entry under the cursor, {keyText('delete')} deletes it and returns the stock.{' '}
      {keyText('print')} prints the list.
    </p>
  );
}
