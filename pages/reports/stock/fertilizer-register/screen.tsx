/*
 * Shows a register of stock in bags and tonnes for a period and category, and prints it with a
 * letterhead. The search holds the choices: period and category go into the query, while products
 * and the find text narrow the answered rows here, without a new request. buildFertilizerRegister
 * turns the rows into the view, which StockVariantScreen shows and gives back for printing. The
 * letterhead texts live in the search too, and fertilizerDeclaration supplies the company's usual
 * values that stand behind them as placeholders.
 */
import {
  type FertilizerRegisterRow,
  getFertilizerRegister,
} from '@zarvo/native-contract/books/reports/stock/fertilizer-register';
import { counted, firstNames } from '@zarvo/values/format';
import { useMemo } from 'react';
import { TextChoice } from '~/kit/filters/text-choice';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { KeepForCompany } from '../keep-for-company';
import { isFertiliserCategory } from '../licence-lines';
import { useOpenStockLedger } from '../open-stock-ledger';
import { CategoryPeriodFields, NamesSelect } from '../stock-fields';
import { useCompanyParticulars, useRegisterCategory } from '../stock-items';
import { fertilizerRegisterPaper, fertilizerRegisterTable } from './columns';
import styles from './columns.module.css';
import { buildFertilizerRegister, fertilizerDeclaration } from './model';
import {
  fertilizerRegisterHideable,
  parseFertilizerRegisterSearch,
  AppReportsStockReportsFertilizerRegisterRoute as Route,
} from './route';

/**
 * One shared empty array, so that the view's memo sees the same rows on each render before an
 * answer is there.
 */
const NO_ROWS: FertilizerRegisterRow[] = [];
const isFertiliser = (name: string) => isFertiliserCategory(name, false);
/**
 * Blank texts that make fertilizerDeclaration fall back to the usual values. The keys also limit
 * which search fields typedField can edit.
 */
const NO_DECLARATION = { business: '', ifms: '', proprietor: '', to: '', declaration: '' };

export function Screen() {
  const search = Route.useSearch();
  const { products, q, ifms, proprietor } = search;
  const patch = useSearchPatch(parseFertilizerRegisterSearch);
  const openLedger = useOpenStockLedger();
  const company = useCompanyParticulars();
  // The category used below is the one this hook settles on, which can differ from
  // search.category; the query, the category field and the printed name all take it from here.
  const { categories, category, isKnown, keep } = useRegisterCategory(search.category, isFertiliser);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // An empty category spreads nothing, so the query then has no category key at all instead of a
  // blank one.
  const query = { start_date: start, end_date: end, ...(category && { category }) };
  // The request depends on isKnown and on both dates, so that it isn't made for a category still
  // being settled or for half a period.
  const { answer, state } = useReportAnswer(
    booksQuery(getFertilizerRegister, { query }),
    isKnown && Boolean(start && end),
  );

  const rows = answer?.data ?? NO_ROWS;
  const view = useMemo(
    () => buildFertilizerRegister(rows, { products, q }, fertilizerRegisterTable),
    [rows, products, q],
  );
  // Names of the lines whose missingWeight is not zero. For the others the callback gives an empty
  // array, which flatMap drops, so the length is the number of products the status line warns
  // about.
  const missing = view.lines.flatMap(line => (line.figures.missingWeight ? line.name : []));

  // What the letterhead says when nothing is typed. It is worked out from blanks, not from the
  // search, so that typed texts can be compared with it.
  const usual = fertilizerDeclaration(NO_DECLARATION, company);
  // Builds one letterhead field. The value is the typed text alone and the usual one is just a
  // placeholder, so emptying a field brings the company's value back.
  const typedField = (
    label: string,
    key: keyof typeof NO_DECLARATION,
    width: string,
    placeholder: string,
  ) => (
    <TextChoice
      label={label}
      fieldWidth={width}
      placeholder={placeholder}
      value={search[key]}
      onChange={typed => void patch({ [key]: typed })}
    />
  );
  // Group rows have no single item behind them, so the ledger opens for item lines and over the
  // period of this register.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    openLedger(row, start, end);
  };

  // Choosing another category also empties products and sel, since those picks were made among the
  // old category's items. Keep for the company is offered when the iFMS ID or the proprietor is
  // typed and differs from the usual value; it sends the typed ones of the two, so a blank never
  // overwrites a recorded value, and then clears both from the search. The printed paper gets the
  // category's name by its id, or an empty text where no category matches.
  return (
    <StockVariantScreen
      title="Fertilizer Stock & Sales Register"
      help={HELP}
      prefix="fertilizers"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="fertilizers"
            {...{ patch, period, categories }}
            search={{ ...search, category }}
            all
            onCategory={value => void patch({ category: keep(value), products: [], sel: [] })}
          />
          <NamesSelect
            label="Products"
            options={view.options}
            value={products}
            onChange={value => void patch({ products: value })}
          />
          {typedField('Business', 'business', '16rem', usual.business)}
          {typedField('iFMS ID', 'ifms', '13rem', usual.ifms || 'Not recorded')}
          {typedField('Proprietor', 'proprietor', '16rem', usual.proprietor || 'Not recorded')}
          {typedField('To', 'to', '22rem', usual.to)}
          {typedField('Declaration', 'declaration', '22rem', 'Printed above the signatures')}
          <KeepForCompany
            isNew={Boolean((ifms && ifms !== usual.ifms) || (proprietor && proprietor !== usual.proprietor))}
            particulars={{ ...(ifms && { ifms_id: ifms }), ...(proprietor && { owner: proprietor }) }}
            onKept={() => void patch({ ifms: '', proprietor: '' })}
          />
        </>
      }
      findPlaceholder="Product, packing…"
      things="products"
      table={fertilizerRegisterTable}
      view={view}
      sortKeys={[]}
      hideable={fertilizerRegisterHideable}
      {...state}
      emptyText={
        rows.length ? 'No products match these choices.' : 'No stock or movement in this period and category.'
      }
      status={
        <>
          <span>{counted(view.lines.length, 'product')}</span>
          {missing.length > 0 && (
            <span className={styles.missing}>
              {firstNames(missing, 'product')} {missing.length === 1 ? 'has' : 'have'} no pack weight: MT
              shows — (set the packing in 3 A)
            </span>
          )}
        </>
      }
      onOpen={open}
      jumpLabel="Jump to product"
      prints={printed => [
        fertilizerRegisterPaper(
          printed,
          search,
          company,
          categories.find(({ id }) => id === category)?.name ?? '',
        ),
      ]}
    />
  );
}

const HELP = (
  <>
    <p>
      Each product's opening stock, receipts, sales, returns, adjustments and closing stock in bags, and in
      metric tonnes where the weight of a pack is recorded; a litre counts as a kilogram. Without it MT shows
      —, in the totals, too.
    </p>
    <p>
      The letterhead takes the company's details; what is typed here holds for this print. Keep for the
      company saves the iFMS ID and the proprietor. The declaration is printed above the signatures. F2 marks
      products, and F10 prints those or all. Enter opens the stock ledger.
    </p>
  </>
);
