import { useQuery } from '@tanstack/react-query';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { formatDate } from '@zarvo/values/format';
import { type ReactNode, useMemo } from 'react';
import type { Period } from '~/kit/report/period';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { type ShownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import type { ListLine, ReportModelResult } from '~/kit/report/report-view';
import type { StockVariantScreenProps } from '~/kit/report/stock-variant-screen';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { EntryRegister, type EntryWork } from './entry-register';
import { ItemSelect } from './item-select';
import { parseStockEntriesSearch, type StockEntriesSearch } from './stock-entries-search';
import { itemMastersQuery } from './stock-queries';

type OfScreen = 'title' | 'help' | 'prefix' | 'findPlaceholder' | 'table' | 'keys' | 'onActiveChange';

/** Stock of one item that was moved by hand. */
type MovedStock = ListLine & { product: string; item_name: string; sku: string };

interface PeriodRegisterProps<Entry extends MovedStock>
  extends Pick<StockVariantScreenProps<Entry>, OfScreen> {
  search: StockEntriesSearch;
  entriesOf: (query: { from: string; to: string; product: string }) => ShownQuery<{ data: Entry[] }>;
  viewOf: (entries: readonly Entry[], find: string) => ReportModelResult<Entry>;
  status: (view: ReportModelResult<Entry>) => ReactNode;
  emptyText: string;
  /** The sentence behind the empty text wherever entries can be added. */
  addHint: string;
  /** Makes a new entry, of the product that the register is narrowed to. */
  blank: (product: string, item: StockItem | undefined) => Entry;
  work: Omit<EntryWork<Entry>, 'blank'>;
  jumpText: (entry: Entry) => string;
  dateOf: (entry: Entry) => string;
}

const NO_ENTRIES: never[] = [];

/** Stock moved by hand in a period, of one product or of all. */
export function PeriodRegister<Entry extends MovedStock>(props: PeriodRegisterProps<Entry>) {
  const { search, entriesOf, viewOf, status, emptyText, addHint, blank, work, dateOf, ...shell } = props;
  const { product, q, at } = search;
  const patch = useSearchPatch(parseStockEntriesSearch);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { answer, state } = useReportAnswer(
    entriesOf({ from: start, to: end, product }),
    Boolean(start && end),
  );
  const { data: items } = useQuery(itemMastersQuery);
  const item = items?.find(({ id }) => id === product);
  const entries = answer?.data ?? NO_ENTRIES;
  const view = useMemo(() => viewOf(entries, q), [viewOf, entries, q]);
  const isCopy = isReadOnlyRuntime(useRuntime());
  const leftOut = (entry: Entry): string => {
    const moved = items?.find(({ id }) => id === entry.product);
    if (item && moved !== item) return `Saved. This list shows ${item.name} alone.`;
    const named = { ...entry, item_name: moved?.name ?? entry.item_name, sku: moved?.sku ?? entry.sku };
    return q && !viewOf([named], q).lines.length ? `Saved. Find leaves it out of this list.` : '';
  };

  return (
    <EntryRegister
      {...shell}
      search={search}
      patch={patch}
      things="entries"
      choicesLabel="Register choices"
      fields={
        <>
          <PeriodFields prefix={props.prefix} period={period} patch={patch} autoFocus={!at} />
          <ItemSelect
            id={`${props.prefix}-product`}
            label="Product"
            width="22rem"
            placeholder="* All"
            clearLabel="* All"
            value={product}
            onChoose={chosen => void patch({ product: chosen })}
          />
        </>
      }
      view={view}
      {...state}
      emptyText={isCopy ? emptyText : `${emptyText} ${addHint}`}
      status={status(view)}
      prints={({ find }) => [
        {
          lines: [
            { label: dateRangeLine(start, end) },
            ...(item ? [{ label: `Product : ${item.name}` }] : []),
          ],
          choices: [find],
          emptyText,
        },
      ]}
      work={{
        ...work,
        blank: () => blank(product, item),
        savedOutside: entry => savedOutside(dateOf(entry), period) || leftOut(entry),
      }}
    />
  );
}

/** Says that a saved entry lies outside the period: whoever doesn't find his entry types it again. */
function savedOutside(date: string, { start, end }: Period): string {
  const saved = `Saved for ${formatDate(date)}.`;
  if (date > end) return `${saved} This list ends on ${formatDate(end)}.`;
  return date < start ? `${saved} This list begins on ${formatDate(start)}.` : '';
}
