/*
 * Shows the batch list and ties its choices in the address to the books. The search of the route
 * is the one state: each field patches it, and the new search comes back through the route.
 * Category, expiry dates and the choice on batches below zero go into the query, while bounds,
 * sorting and text search work on the rows already fetched. The model's view feeds both the table
 * and the count in the status line. Enter on a line leads to the item's stock ledger.
 */
import {
  type BatchStockRow,
  getBatchWiseStock,
} from '@zarvo/native-contract/books/reports/stock/batch-wise-stock';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field, fieldInputClass } from '~/kit/fields/field';
import { NumberChoice } from '~/kit/filters/number-choice';
import { KeyedText } from '~/kit/keyboard/key-hint';
import { CategorySelect } from '~/kit/report/category-choice';
import { clampPeriodToYear } from '~/kit/report/period';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { optionalNumber } from '~/runtime/search/search-readers';
import { workingDate } from '~/runtime/working-date';
import { useOpenStockLedger } from '../open-stock-ledger';
import type { StockNegative } from '../stock-choices';
import { stockLineClass } from '../stock-columns';
import { BelowZeroSelect, belowZeroView } from '../stock-fields';
import { useCategories } from '../stock-items';
import { batchWiseColumns, batchWisePaper, closingRange } from './columns';
import { batchWiseNegativeParam, buildBatchWiseStock } from './model';
import {
  batchWiseSortKeys,
  parseBatchWiseStockSearch,
  AppReportsStockReportsBatchWiseStockRoute as Route,
} from './route';

/**
 * One constant array, because a fresh `[]` on each render would count as a changed dependency and
 * rebuild the view while there is no answer.
 */
const NO_ROWS: BatchStockRow[] = [];

const NEGATIVE_NOTES: Readonly<Record<StockNegative, string>> = {
  only: 'Only batches below zero',
  hide: 'Batches below zero left out (F5 lists them)',
  show: 'Batches below zero included',
};

export function Screen() {
  const search = Route.useSearch();
  const { category, exp_from, exp_to, negative, min, max, sort, q, at } = search;
  const patch = useSearchPatch(parseBatchWiseStockSearch);
  const openLedger = useOpenStockLedger();
  const { data: company } = useCompanyInfo();
  const { categories, nameOf } = useCategories();
  // The address and the books use different words for this choice: `hide` here is `positive`
  // there.
  const balance = batchWiseNegativeParam[negative];
  // These are the values that make the query. `min`, `max`, `sort` and `q` are left out on
  // purpose, so changing them needs no new answer from the books.
  const query = { category, expiry_from: exp_from, expiry_to: exp_to, balance, order: 'product' } as const;
  const { answer, state } = useReportAnswer(booksQuery(getBatchWiseStock, { query }), true);

  const rows = answer?.data ?? NO_ROWS;
  // The dependencies name the single choices and not `search`, so a change of `at`, for one,
  // doesn't filter and sort everything again.
  const view = useMemo(
    () => buildBatchWiseStock(rows, { min, max, sort, q }, batchWiseColumns),
    [rows, min, max, sort, q],
  );

  // Shared by the select among the fields and by `belowZeroView`, so both show and set the same
  // choice.
  const belowZero = {
    value: negative,
    onChange: (value: StockNegative) => void patch({ negative: value }),
  };
  // Opens the ledger of a line's item; a group row stands for no single item and is passed over.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    // The company may not have loaded yet, in which case both ends of the year go on as empty
    // strings.
    const { fyStartDate = '', fyEndDate = '' } = company ?? {};
    // This list has no period of its own, so the ledger's comes from the working date and the
    // financial year.
    const { start, end } = clampPeriodToYear(workingDate(), fyStartDate, fyEndDate);
    openLedger(row, start, end);
  };
  // Draws either end of the expiry range. The key picks the value to show, names the field to
  // patch and makes the id, so label and input stay tied together.
  const expiryField = (label: string, key: 'exp_from' | 'exp_to') => (
    <Field label={label} htmlFor={`batches-${key}`} width={key === 'exp_from' ? '13rem' : '9rem'}>
      <DateInput
        id={`batches-${key}`}
        className={fieldInputClass}
        data-enter-advance=""
        when="ahead"
        value={search[key]}
        onChange={({ target }) => void patch({ [key]: target.value })}
      />
    </Field>
  );
  // Draws either bound of the closing stock. `??` keeps a bound of 0 visible as "0", where `||`
  // would blank it. What is typed goes through the same number reader as the address, and `sel` is
  // emptied in the same patch, since the new bound may drop lines from the list.
  const boundField = (label: string, key: 'min' | 'max') => (
    <NumberChoice
      id={`batches-${key}`}
      label={label}
      width={key === 'min' ? '10rem' : '5.5rem'}
      value={String(search[key] ?? '')}
      onChange={typed => void patch({ [key]: optionalNumber(typed), sel: [] })}
    />
  );

  // The category takes the focus only without an `at` in the address. An empty closing range is
  // falsy, so its span is left out of the status line.
  return (
    <StockVariantScreen
      title="Batch Wise Stock"
      help={HELP}
      prefix="batches"
      search={search}
      patch={patch}
      fields={
        <>
          <CategorySelect
            id="batches-category"
            value={category}
            categories={categories}
            all
            autoFocus={!at}
            onChange={value => void patch({ category: value, sel: [] })}
          />
          {expiryField('Expiry from', 'exp_from')}
          {expiryField('To', 'exp_to')}
          <BelowZeroSelect {...belowZero} />
          {boundField('Closing from', 'min')}
          {boundField('To', 'max')}
        </>
      }
      findPlaceholder="Item or batch…"
      things="batches"
      table={batchWiseColumns}
      view={view}
      sortKeys={batchWiseSortKeys}
      firstSort="item"
      {...state}
      emptyText="No batches for these choices."
      status={
        <>
          <span>{counted(view.lines.length, 'batch')}</span>
          <span>
            <KeyedText>{NEGATIVE_NOTES[negative]}</KeyedText>
          </span>
          {closingRange(search) && <span>{closingRange(search)}</span>}
          <span>Current stock · quantities in units</span>
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      jumpLabel="Jump to item"
      {...belowZeroView(belowZero, { value: 'hide', label: 'Stock above zero' })}
      prints={printed => [batchWisePaper(printed, search, nameOf(category))]}
    />
  );
}

/**
 * Stands below the component that uses it, which works because it is read when the screen renders,
 * after the whole module has run.
 */
const HELP = (
  <>
    <p>
      Closing stock of each batch with its manufacturing and expiry dates; an item's stock without a batch is
      its No batch line, which has no dates. The expiry range lists the batches that expire on a day within
      it. Batches below zero are left out (F5 lists only them). Closing from and To keep the batches whose
      closing stock, in units, is within that range (either may be left blank).
    </p>
    <p>
      Click a column title to sort (Exp sorts by expiry date). F2 marks batches and F10 then prints only
      those. Enter opens the item's stock ledger.
    </p>
  </>
);
