/*
 * Shows what each godown holds on a chosen day and leads from an item to its stock ledger. The
 * search supplies day, godown and category, the books answer with columns and rows, and the shared
 * pool table draws, groups and prints them. Changes in the fields go back into the search, which
 * brings a new question to the books.
 */
import { useQuery } from '@tanstack/react-query';
import { getGodownBoard } from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import { addDays } from '@zarvo/values/calendar-date';
import { optionsOf } from '~/kit/choose/options-of';
import { SelectField } from '~/kit/fields/select';
import { CategorySelect } from '~/kit/report/category-choice';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { DateInYear, useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { useCategories } from '~/reports/stock/stock-items';
import { booksQuery } from '~/runtime/books/call-books';
import { godownsQuery } from '~/stock/godown-names';
import { StockPoolReportTable } from '../pool-report-table';
import { parseGodownStockSearch, AppReportsStockReportsGodownStockRoute as Route } from './route';

/**
 * Shorter headings for paper, looked up by the column keys that the books send.
 */
const PAPER_TITLES = {
  item_name: 'Product',
  packing_label: 'Packing',
  quantity: 'Op.Stock',
  bulk_quantity: 'In Lt/Kg',
  case_quantity: 'in Cases',
  location_name: 'Godown',
};

export function Screen() {
  const search = Route.useSearch();
  // When the search already holds a place in the list, the godown field does not ask for the
  // focus, so that coming back from a ledger can return to the row.
  const { as_on_date, location, category_id, at } = search;
  const patch = useSearchPatch(parseGodownStockSearch);
  // A day changed through the report period is written to the search like one typed in the field,
  // so the search stays the one source of the date.
  const day = useReportDate(as_on_date, date => void patch({ as_on_date: date }));
  const { categories, nameOf } = useCategories();
  // Empty until the names have come, so the field offers just * All at first.
  const { data: godowns = [] } = useQuery(godownsQuery);
  // Asked only when there is a day; the same day heads the paper, so print and figures agree.
  const { answer, state } = useReportAnswer(
    booksQuery(getGodownBoard, { query: { as_on_date: day.end, location, category_id } }),
    Boolean(day.end),
  );

  // The board tells what the day before closed with, so its items open their ledgers up to that day.
  const end = day.start && day.start < day.end ? addDays(day.end, -1) : day.end;
  // The ledger ends a day before the board, unless that would fall before the start. With a start
  // of 1 April, a board of 10 June opens ledgers from 1 April to 9 June, while a board of 1 April
  // opens them for 1 April alone. Without a start, the ledger covers only its end day.
  return (
    <StockPoolReportTable
      title="Godown Stock Board"
      help="The stock of each godown on the date, before that day's bills: its opening, the bills recorded against it and the transfers in and out. Stock that was not placed in a godown stands under Unassigned. Enter opens the item's stock ledger over all godowns."
      prefix="godown"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            id="godown-location"
            label="Godown"
            fieldWidth="14rem"
            data-autofocus={at ? undefined : ''}
            value={location}
            options={[{ value: '', label: '* All' }, ...optionsOf(godowns)]}
            onValueChange={value => void patch({ location: value })}
          />
          <CategorySelect
            id="godown-category"
            all
            value={category_id}
            categories={categories}
            onChange={value => void patch({ category_id: value })}
          />
          <DateInYear
            id="godown-as-on"
            label="As on"
            width="9.5rem"
            date={day.end}
            period={day}
            onDate={date => void patch({ as_on_date: date })}
          />
        </>
      }
      report={answer?.data}
      state={state}
      groupKey="location_name"
      paperTitles={PAPER_TITLES}
      paper={{
        title: '[ GODOWN - STOCK BOARD ]',
        lines: [
          {
            label: `Category : ${nameOf(category_id)}`,
            value: `Godown : ${godowns.find(({ id }) => id === location)?.name ?? 'All godowns'}`,
          },
          { label: dateRangeLine('', day.end) },
        ],
      }}
      ledgerPeriod={{ start: day.start || end, end }}
    />
  );
}
