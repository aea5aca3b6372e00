/*
 * Shows the seed stock register: it asks for the period's rows, joins them with the item masters
 * and hands the resulting view to `StockVariantScreen`. The search holds the choices, and a
 * changed field patches the search rather than local state, so the next render works out the rows
 * anew. `buildSeedStockLines` filters by category and text and converts the stocks, while the
 * columns write them in the same unit. The status line, the message for an empty list and the jump
 * texts are drawn from that view, and the paper heading from the same choices.
 */
import { getSeedStock, type SeedStockItem } from '@zarvo/native-contract/books/reports/stock/seed-stock';
import { counted, firstNames, formatDate } from '@zarvo/values/format';
import { useMemo } from 'react';
import { optionsOf } from '~/kit/choose/options-of';
import { SelectField } from '~/kit/fields/select';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { inThirds } from '../in-thirds';
import { heldLicences, isSeedCategory } from '../licence-lines';
import { useOpenStockLedger } from '../open-stock-ledger';
import { stockLineClass } from '../stock-columns';
import { NamesSelect } from '../stock-fields';
import {
  keptCategories,
  stateWithItems,
  useBareItems,
  useCategories,
  useCompanyParticulars,
  useOwnCategories,
} from '../stock-items';
import { formatSeedQuantity, seedStockColumns } from './columns';
import { buildSeedStockLines } from './model';
import {
  parseSeedStockSearch,
  AppReportsSpecialReportsSeedStockRoute as Route,
  seedStockOptionalColumns,
  seedStockUnitOptions,
} from './route';

/**
 * One shared array, so that the memoised view keeps its inputs while there is no answer. A new
 * empty array in each render would build the view again each time.
 */
const NO_ROWS: SeedStockItem[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { units, q, at } = search;
  const patch = useSearchPatch(parseSeedStockSearch);
  const openLedger = useOpenStockLedger();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { seed } = heldLicences(useCompanyParticulars());
  // The whole result is kept besides its parts, because `stateWithItems` below needs it too.
  const known = useBareItems();
  const { items, loading } = known;
  const { categories, nameOf } = useCategories();
  // The category in force is the one returned here, not the raw one in the search. Until `isKnown`
  // is true the screen counts as loading, so a list filtered by unsettled categories does not pass
  // for the result.
  const { chosen: category, isKnown } = useOwnCategories(search.category, isSeedCategory);
  // The question is asked in parts, one for each `third` that `inThirds` passes in. The second
  // argument is true just when both dates are there, so a half-filled period asks nothing.
  const { answer, state } = useReportAnswer(
    inThirds(third => booksQuery(getSeedStock, { query: { start_date: start, end_date: end, third } })),
    Boolean(start && end),
  );

  const rows = answer?.data.rows ?? NO_ROWS;
  // The model looks up the category and the conversion factor of each row by item id. An item not
  // found here gets a factor of 0 when stocks are converted.
  const masters = useMemo(() => new Map(items.map(item => [item.id, item])), [items]);
  const table = useMemo(() => seedStockColumns(units), [units]);
  // The category and text filters run here on rows already fetched, so changing them needs no new
  // question to the books; a new period does.
  const view = useMemo(
    () => buildSeedStockLines(rows, masters, { category, units, q }, table),
    [rows, masters, category, units, q, table],
  );
  // Crops are counted among the lines left after the search text, each name once, however many
  // lines it has.
  const crops = useMemo(() => new Set(view.lines.map(({ crop }) => crop)).size, [view]);
  // Just the movements are read from the totals. Opening and closing stock run on from line to
  // line and are not summed.
  const { inward = 0, outward = 0 } = view.totals;
  const unnamed = unnamedNote(view.unnamed);
  // Three cases, tried in order. With nothing listed and no search text, the note on unnamed items
  // explains the gap best. Otherwise, rows that came but were all filtered out give the second
  // text, and no rows at all the third. If two items came, both without a technical name, the user
  // sees their names and not a claim that there is no stock.
  const emptyText =
    (!view.lines.length && !q && unnamed) ||
    (rows.length ? 'No lines match these choices.' : 'No seeds have stock in this period.');
  const open = (row: ReportRow) => {
    // A group row stands for no single item, so there is no ledger to open. The check also narrows
    // the type for the next call.
    if (isGroupRow(row)) return;
    openLedger(row, start, end);
  };

  return (
    <StockVariantScreen
      title="Seed Stock Register"
      help={HELP}
      prefix="seeds"
      search={search}
      patch={patch}
      fields={
        <>
          <PeriodFields prefix="seeds" period={period} patch={patch} autoFocus={!at} />
          <NamesSelect
            label="Category"
            options={optionsOf(categories)}
            value={category}
            onChange={value => void patch({ category: keptCategories(value), sel: [], at: '' })}
          />
          <SelectField
            label="Qty in"
            fieldWidth="9rem"
            value={units}
            options={seedStockUnitOptions}
            onValueChange={value => void patch({ units: value })}
          />
        </>
      }
      findPlaceholder="Crop, variety, supplier, lot…"
      things="lines"
      table={table}
      view={view}
      sortKeys={[]}
      hideable={seedStockOptionalColumns}
      pinned={search.hide.includes('serial') ? 1 : 2}
      {...stateWithItems(state, known, view)}
      loading={state.loading || loading || !isKnown}
      emptyText={emptyText}
      status={
        <>
          <span>
            {counted(view.lines.length, 'line')} · {counted(crops, 'crop')}
          </span>
          <span>
            Received {formatSeedQuantity(inward, units)} · Sales {formatSeedQuantity(outward, units)}
          </span>
          <span>{units === 'units' ? 'Stocks in units' : 'Stocks in Lt / Kg'}</span>
          {unnamed && view.lines.length > 0 && <span>{unnamed}</span>}
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      jumpLabel="Jump to crop"
      jumpText={line => line.text.crop ?? ''}
      prints={({ marked, find }) => [
        {
          title: 'SEED STOCK REPORT',
          lines: [
            {
              label: `Date From : ${formatDate(start)}  To : ${formatDate(end)}`,
              value: seed && `S.L.No. : ${seed}`,
            },
          ],
          choices: [
            category.length ? `Category : ${category.map(nameOf).join(', ')}` : '',
            units === 'units' ? '' : 'Stocks in Lt / Kg',
            find,
            marked,
          ],
          boxed: true,
          totals: [],
        },
      ]}
    />
  );
}

/**
 * An empty text means that there is nothing to tell, and the callers test for it. One name takes
 * "has" and "is", several take "have" and "are".
 */
function unnamedNote(items: readonly string[]): string {
  if (!items.length) return '';
  const [has, it] = items.length === 1 ? ['has', 'is'] : ['have', 'are'];
  return `${firstNames(items, 'item')} ${has} no technical name and ${it} left out`;
}

/**
 * Made once outside the component, since it depends on no choice.
 */
const HELP = (
  <p>
    Every item with a crop's name: a line for each receipt with company and distributor, variety, lot, dates
    and weight, one for each return and each day of sales, and the running stock. F2 marks lines, and F10 then
    prints only those. Enter opens the stock ledger.
  </p>
);
