/*
 * Shows the daily stock of one category over a period, with its fields, status line and print. The
 * search holds the choices; the query is made from it and from the period and category that the
 * hooks settle on, and the rows of the answer become the view in buildDailyStockLines. Each change
 * of a field goes back through patch, which starts the same path again. The counts in the status
 * line and the total label are taken from the view, so they follow the find text.
 */
import { type DailyStockRow, getDailyStock } from '@zarvo/native-contract/books/reports/stock/daily-stock';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { damageNote } from '../damage-note';
import { useOpenStockLedger } from '../open-stock-ledger';
import { stockLineClass } from '../stock-columns';
import { CategoryPeriodFields, CompanySelect } from '../stock-fields';
import { useCompanyParticulars, useRequiredCategory } from '../stock-items';
import { BelowZeroStatus } from '../stock-status';
import { dailyStockColumns, dailyStockPaper } from './columns';
import { buildDailyStockLines, isItemLine } from './model';
import {
  dailyStockOptionalColumns,
  dailyStockOrderOptions,
  parseDailyStockSearch,
  AppReportsSpecialReportsDailyStockStatementRoute as Route,
} from './route';

/**
 * One array for as long as there is no answer. A new one in each render would change rows and make
 * useMemo build the view again.
 */
const NO_ROWS: DailyStockRow[] = [];
const NOT_SORTED: readonly string[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { order, company, q } = search;
  const patch = useSearchPatch(parseDailyStockSearch);
  const openLedger = useOpenStockLedger();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The category in use comes from this hook and may differ from the one in the search, so the
  // query, the fields and the print all take it from here.
  const { category, categories, nameOf, gate } = useRequiredCategory(search.category, patch);
  const particulars = useCompanyParticulars();
  // The key company is left out when none is chosen: the order by company then asks for all of
  // them with group_by "company". The alphabetical order is called "product" in the query.
  const query = {
    start_date: start,
    end_date: end,
    category,
    ...(company && { company }),
    group_by: order === 'company' ? 'company' : 'product',
  } as const;
  // The second argument stays false until both dates and the category are known.
  const { answer, state } = useReportAnswer(
    booksQuery(getDailyStock, { query }),
    Boolean(start && end && category),
  );

  const rows = answer?.data.rows ?? NO_ROWS;
  // Depends on order and q instead of the whole search, so marking a line or moving to another
  // does not build the lines again.
  const view = useMemo(() => buildDailyStockLines(rows, { order, q }, dailyStockColumns), [rows, order, q]);
  // Further receipts are left out so that an item counts once: 12 lines with 3 further receipts
  // are 9 items.
  const items = view.lines.filter(isItemLine);
  // Summed over all lines in view, further receipts included. The note is empty when the sum is 0,
  // and the status line then leaves it out.
  const damage = damageNote(view.lines);
  const belowZero = items.filter(line => line.figures.belowZero).length;

  // A further receipt opens its bill if it has one. An item's own line opens the stock ledger even
  // when it carries an invoice, and so does a further receipt without an invoice. A company
  // heading opens nothing.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    if (!isItemLine(row) && row.hidden?.invoice) openBill(row.hidden.invoice);
    else openLedger(row, start, end);
  };

  // A new category or order clears the company, the marks and the current line, since these belong
  // to the list that was shown before. A new company keeps itself and clears the other two. The
  // empty text tells two cases apart: the answer has rows but none match, or it has no rows at
  // all.
  return (
    <StockVariantScreen
      title="Daily Stock Statement"
      help={HELP}
      prefix="daily"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="daily"
            {...{ patch, period, categories }}
            search={{ ...search, category }}
            onCategory={value => void patch({ category: value, company: '', sel: [], at: '' })}
          />
          <SelectField
            id="daily-order"
            label="Order"
            fieldWidth="11rem"
            value={order}
            options={dailyStockOrderOptions}
            onValueChange={value => void patch({ order: value, company: '', sel: [], at: '' })}
          />
          {order === 'company' && (
            <CompanySelect
              id="daily-company"
              category={category}
              value={company}
              onChange={value => void patch({ company: value, sel: [], at: '' })}
            />
          )}
        </>
      }
      findPlaceholder="Item, supplier, invoice…"
      things="lines"
      table={dailyStockColumns}
      view={view}
      sortKeys={NOT_SORTED}
      hideable={dailyStockOptionalColumns}
      {...state}
      {...gate}
      emptyText={rows.length ? 'No lines match these choices.' : 'No items in this category for the period.'}
      totalLabel={`Total · ${counted(items.length, 'item')}`}
      status={
        <>
          <span>
            {counted(items.length, 'item')},{' '}
            {counted(view.lines.length - items.length, 'further receipt line')}
          </span>
          {belowZero > 0 && <BelowZeroStatus count={belowZero} negative="show" />}
          {damage && <span>{damage}</span>}
          <span>Quantities in units</span>
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      openLabel="Stock ledger / bill"
      jumpLabel="Jump to item"
      prints={printed => [
        dailyStockPaper(printed, { search, category: nameOf(category), company: particulars }),
      ]}
    />
  );
}

/**
 * Made once when the module loads. Screen can name it further up because it reads it when it
 * renders, which is later.
 */
const HELP = (
  <>
    <p>
      Every item of a category with its opening, the purchase on its line (invoice, supplier, batch, dates),
      inward, total, outward and closing stock, and a line of its own for each further purchase or sales
      return of the period. Company wise groups the items under their company and can take one company.
    </p>
    <p>
      Alphabetical: the item line carries the opening, the first purchase, the sales and purchase returns and
      the closing; each further receipt line has its inward alone, and a Total that runs on. Company wise:
      each further line opens with the balance before it and the sales sit on the item's last line. Damage
      lowers the closing stock without being outward; a line below the list tells how much there was.
    </p>
    <p>
      Enter opens the stock ledger (or the bill of a receipt line). F2 marks lines; F10 then prints only the
      marked lines.
    </p>
  </>
);
