import { useQuery } from '@tanstack/react-query';
import {
  createStockAdjustment,
  listStockAdjustments,
  removeStockAdjustment,
  type StockAdjustment,
  updateStockAdjustment,
} from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { formatDate } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatCount } from '~/kit/figures/formats';
import { useAddHint } from '~/kit/keyboard/key-hint';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { EntryChoices } from '../entry-choices';
import { EntryRegister, type EntryWork } from '../entry-register';
import { entriesPaper, formatStockChange } from '../stock-entries';
import { parseStockEntriesSearch } from '../stock-entries-search';
import { itemMastersQuery } from '../stock-queries';
import { AdjustmentFields } from './adjustment-fields';
import { adjustmentColumns } from './columns';
import { adjustmentsView, blankAdjustment } from './model';
import { AppStockAdjustmentsRoute as Route } from './route';

const NO_ENTRIES: StockAdjustment[] = [];
const EMPTY = 'No damages or breaks in this period.';

export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseStockEntriesSearch);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { product, q } = search;
  const { answer, state } = useReportAnswer(
    booksQuery(listStockAdjustments, { query: { from: start, to: end, product } }),
    Boolean(start && end),
  );
  const { data: items } = useQuery(itemMastersQuery);
  const entries = answer?.data ?? NO_ENTRIES;
  const view = useMemo(() => adjustmentsView(entries, q), [entries, q]);
  const addHint = useAddHint();
  const isCopy = isReadOnlyRuntime(useRuntime());
  const count = `${formatCount(view.count)} entries`;
  const change = formatStockChange(view.totals.change ?? 0);

  return (
    <EntryRegister
      title="Damages / Breaks"
      help={<Help />}
      prefix="adjustments"
      search={search}
      patch={patch}
      things="entries"
      choicesLabel="Register choices"
      fields={<EntryChoices prefix="adjustments" search={search} period={period} patch={patch} />}
      findPlaceholder="Product, batch, note…"
      table={adjustmentColumns}
      view={view}
      {...state}
      emptyText={isCopy ? EMPTY : `${EMPTY} ${addHint}`}
      status={`${count} · stock change ${change}`}
      jumpText={entry => entry.item_name}
      prints={printed => [
        {
          ...entriesPaper(printed, search, items?.find(({ id }) => id === product)?.name ?? ''),
          emptyText: EMPTY,
        },
      ]}
      work={{ ...WORK, blank: () => blankAdjustment(product) }}
    />
  );
}

const WORK: EntryWork<StockAdjustment> = {
  addLabel: 'Add',
  titleOf: ({ id }) => (id ? 'Change entry' : 'New entry'),
  fields: (entry, change, opened) => (
    <AdjustmentFields entry={entry} isFound={opened.quantity_change > 0} onChange={change} />
  ),
  canSave: entry => entry.quantity_change !== 0,
  save: entry =>
    entry.id
      ? callBooks(updateStockAdjustment, { parameters: { id: entry.id }, body: entry })
      : callBooks(createStockAdjustment, { body: entry }),
  savedText: 'Saved',
  deleteQuestion: ({ quantity_change, item_name, adjustment_date }) =>
    `Delete the entry of ${formatStockChange(quantity_change)} ${item_name} on ${formatDate(adjustment_date)}? The stock comes back.`,
  remove: ({ id }) => callBooks(removeStockAdjustment, { parameters: { id } }),
  removedText: 'Deleted; the stock is back',
};

function Help() {
  return (
    <p>
      Stock lost to damage, breakage or leakage. The quantity is taken out of stock (of the chosen batch).{' '}
      {keyText('new')} adds an entry on the line above the register, Enter changes the entry under the cursor,{' '}
      {keyText('delete')} deletes it and returns the stock. {keyText('print')} prints the list.
    </p>
  );
}
