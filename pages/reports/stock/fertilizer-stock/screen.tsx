/*
 * Shows and prints a stock statement of one category, item by item or summed in tonnes for each
 * technical name. The request carries the period alone, apart from fixed settings; category,
 * technical names, view, zero balances and the find text are applied here by buildFertilizerStock.
 * The item list supplies each item's category and the names on offer. All choices live in the
 * search, and each field changes them through patch. Opening a group in the technical view leads
 * back to the item view, narrowed to that name.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  type FertilizerStockRow,
  getFertilizerStock,
} from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { useDefaultCategory } from '~/kit/report/category-choice';
import { dateRangeLine, notesBelow } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { type ReportGroup, undefinedGroupLabel } from '~/kit/report/report-view';
import { booksQuery } from '~/runtime/books/call-books';
import { boldEnding } from '../bold-ending';
import { ItemStockScreen } from '../item-stock-screen';
import { categoryLicenceLine, isFertiliserCategory } from '../licence-lines';
import { itemsWithoutSize, missingSizeNote } from '../missing-size';
import { CategoryPeriodFields, NamesSelect } from '../stock-fields';
import {
  itemNames,
  stateWithItems,
  useBareItems,
  useCategories,
  useCompanyParticulars,
} from '../stock-items';
import { MissingSizeStatus } from '../stock-status';
import { fertilizerStockColumns } from './columns';
import { buildFertilizerStock } from './model';
import {
  fertilizerStockHideable,
  fertilizerStockSortKeys,
  fertilizerStockViews,
  parseFertilizerStockSearch,
  AppReportsStockReportsFertilizerStockRoute as Route,
} from './route';

/**
 * A constant keeps the rows identical between renders while there is no answer, so the memo below
 * isn't run again for nothing.
 */
const NO_ROWS: FertilizerStockRow[] = [];

const isFertiliser = ({ name }: { name: string }) => isFertiliserCategory(name.toUpperCase(), false);

export function Screen() {
  const search = Route.useSearch();
  // The view choice is called shown here, because view below is the built result.
  const { category, tech, view: shown, zero, q, sort } = search;
  const patch = useSearchPatch(parseFertilizerStockSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const company = useCompanyParticulars();
  const known = useBareItems();
  const { items, info, loading } = known;
  const { categories, loading: categoriesLoading, nameOf } = useCategories();
  // While the categories load, the hook gets undefined and not a list that may be incomplete. Once
  // they are there, isFertiliser tells it which kind of category to look for as the default.
  useDefaultCategory(category, categoriesLoading ? undefined : categories, patch, isFertiliser);
  // Items with zero balances are always asked for, and the model drops them unless the box is
  // ticked. Ticking it therefore needs no new request.
  const query = { start_date: start, end_date: end, include_zero: true, group_by: 'product' } as const;
  const { answer, state } = useReportAnswer(booksQuery(getFertilizerStock, { query }), Boolean(start && end));

  const rows = answer?.data.rows ?? NO_ROWS;
  const inTonnes = shown === 'technical';
  // The table is memoized for the sake of the view, which has it among its dependencies: a new
  // table on each render would rebuild all lines each time.
  const table = useMemo(() => fertilizerStockColumns(inTonnes, start), [inTonnes, start]);
  const view = useMemo(
    () => buildFertilizerStock(rows, info, { category, tech, view: shown, zero, q, sort }, table),
    [rows, info, category, tech, shown, zero, q, sort, table],
  );
  // The names come from the category's items and not from the answered rows, so the choices stay
  // the same when the period, the zero box or the technical names themselves change.
  const names = useMemo(
    () =>
      itemNames(
        items.filter(item => item.category === category),
        'technical_name',
      ),
    [items, category],
  );
  const unit = inTonnes ? 'Quantities in tonnes' : 'Quantities in units';
  // Keeps the rest of the search, so period and category carry over, and sets the technical names
  // to the one opened. The place in the list, at, is cleared because it belonged to the summary's
  // rows.
  const openTechnical = ({ value }: ReportGroup) =>
    void navigate({ to: '.', search: { ...search, view: 'item', tech: [value], at: '' } });

  // Category and view changes clear sel, as the marked rows belong to the old list; a new category
  // clears the technical names too. The loading prop must come after the spread of stateWithItems
  // to override its value: the screen also counts as loading while the items load or no category
  // is chosen, which covers the moment before the default is set. In tonnes the printed total
  // counts technical names instead of items, and a note on items without a pack size follows it;
  // the item view leaves the totals to ItemStockScreen.
  return (
    <ItemStockScreen
      title="Fert. Stock Statement"
      help={HELP}
      prefix="fert"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="fert"
            {...{ search, patch, period, categories }}
            onCategory={value => void patch({ category: value, tech: [], sel: [] })}
          />
          <NamesSelect
            label="Technical"
            options={[...names, undefinedGroupLabel]}
            value={tech}
            onChange={value => void patch({ tech: value })}
          />
          <SelectField
            id="fert-view"
            label="View"
            fieldWidth="16rem"
            value={shown}
            options={fertilizerStockViews}
            onValueChange={value => void patch({ view: value, sel: [] })}
          />
          <Checkbox
            label="Zero balances"
            checked={zero}
            onCheckedChange={checked => void patch({ zero: checked })}
          />
        </>
      }
      things={inTonnes ? 'technical names' : 'items'}
      totalLabel={`Total · ${counted(view.lines.length, 'item')}`}
      table={table}
      view={view}
      summary={inTonnes}
      sortKeys={fertilizerStockSortKeys}
      hideable={fertilizerStockHideable}
      {...stateWithItems(state, known, view)}
      loading={state.loading || loading || !category}
      period={period}
      hasRows={rows.length > 0}
      status={
        <>
          <span>
            {counted(view.lines.length, 'item')}
            {inTonnes && ` in ${counted(view.rows.length, 'technical name')}`}
          </span>
          <span>{unit}</span>
          <MissingSizeStatus items={itemsWithoutSize(view.lines)} />
        </>
      }
      onOpenGroup={openTechnical}
      openLabel={inTonnes ? 'Technical items' : 'Stock ledger'}
      prints={({ lines, marked, find, total }) => [
        {
          title: 'FERTILISERS STOCK STATEMENT',
          lines: [
            {
              label: boldEnding('Category : ', nameOf(category)),
              value: categoryLicenceLine(nameOf(category), company),
            },
            { label: dateRangeLine(start, end), value: [unit, marked].filter(Boolean).join(' · ') },
          ],
          choices: [
            tech.length ? `Technical : ${tech.join(', ')}` : '',
            zero ? 'Items with zero balances included' : '',
            find,
          ],
          ...(inTonnes && {
            totals: [
              { ...total, label: `Total · ${counted(view.rows.length, 'technical name')}` },
              ...notesBelow([missingSizeNote(itemsWithoutSize(lines))]),
            ],
          }),
        },
      ]}
    />
  );
}

const HELP = (
  <p>
    The opening of the year, what was received (purchases and sales returns) and issued (sales, purchase
    returns and damage) before the period and in it, and the closing stock of a category's items. The
    technical view adds them up for each technical name, in tonnes. Zero balances adds items without stock or
    movement. F2 marks items, and F10 then prints only those.
  </p>
);
