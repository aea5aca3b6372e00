/*
 * Draws any of the stock registers from its configuration and the choices kept in the route's
 * search. The category and period are settled first, then the rows are asked for in parts, built
 * into a view by the model, and handed with the columns to the common report screen. Changes go
 * back through `patch` into the search, from which the next render starts, so the choices have no
 * second copy here. A register of the retail pool also asks for notes on stock outside the pools,
 * which appear in the status line, in the empty text or on paper.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { getStockOutsidePools } from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import type { RegisterItem, RegisterPart } from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { counted } from '@zarvo/values/format';
import { useMemo, useState } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { usePaperWaits } from '~/kit/report/paper-waits';
import { useLongReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { classNames } from '~/kit/theme/class-names';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { damageNote } from '../damage-note';
import { inThirds } from '../in-thirds';
import { CategoryPeriodFields } from '../stock-fields';
import { useCompanyParticulars, useRegisterCategory } from '../stock-items';
import { registerColumns, registerPaper } from './columns';
import styles from './columns.module.css';
import type { StockRegisterConfig } from './configurations';
import { buildStockRegister, type RegisterLine } from './model';
import {
  parseStockRegisterSearch,
  registerOrders,
  registerPageNumbers,
  registerTextKeys,
  type StockRegisterSearch,
} from './route';

/**
 * One shared array, because a new `[]` on each render would change the dependencies of `view` and
 * rebuild it for nothing while no answer is there.
 */
const NO_ROWS: RegisterItem[] = [];

/**
 * The field works with strings while the search keeps the boolean `detail`, so the value is
 * converted both on the way in and on the way out.
 */
const SALES_OPTIONS = [
  { value: 'summary', label: 'Summary' },
  { value: 'detail', label: 'Detailed' },
] as const;

interface StockRegisterScreenProps {
  config: StockRegisterConfig;
  search: StockRegisterSearch;
}

/** The screen of the dated registers that an inspector asks to see. */
export function StockRegisterScreen({ config, search }: StockRegisterScreenProps) {
  const { order, detail, technical, pages, pageEach, q, sel } = search;
  const patch = useSearchPatch(parseStockRegisterSearch);
  const navigate = useNavigate();
  const openBill = useOpenBill();
  const company = useCompanyParticulars();
  // From here on `category` is the settled one, which may differ from `search.category`; nothing
  // is asked for until `isKnown` is true.
  const { categories, category, isKnown, keep } = useRegisterCategory(search.category, config.isOwnCategory);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const query = { start_date: start, end_date: end, ...(category && { category }) };
  const ask = (third: RegisterPart) => config.ask({ ...query, third }, search);
  // Whoever comes back to a line may have left it anywhere, and only the order by name begins with the first items.
  const [beginsAtTop] = useState(!search.at);
  // `technical` sorts by another name and `q` drops items, so with either the server's first rows
  // needn't be those on top. `beginsAtTop` keeps its value from the first render, so a later
  // change of `at` doesn't alter what is asked.
  const hasBeginning = beginsAtTop && order === 'item' && !technical && !q;
  const { answer, state } = useLongReportAnswer(
    inThirds(ask),
    isKnown && Boolean(start && end),
    hasBeginning ? ask('beginning') : undefined,
  );

  // `ofPool` is compared with true because it may be undefined, and a query whose `enabled` is
  // undefined runs.
  const outside = useQuery({
    ...booksQuery(getStockOutsidePools, { query }),
    enabled: config.ofPool === true && isKnown && Boolean(start && end),
  });
  const notes = outside.data?.data.notes ?? [];
  // The notes go on paper too, so it is told while they load. A query that isn't enabled is never
  // loading, so the other registers aren't held up.
  usePaperWaits(outside.isLoading);

  const rows = answer?.data.rows ?? NO_ROWS;
  // `view` depends on the table, so a table made anew on each render would rebuild all the items
  // as well.
  const table = useMemo(() => registerColumns(config), [config]);
  const view = useMemo(
    () => buildStockRegister(rows, { technical, order, q }, table),
    [rows, technical, order, q, table],
  );

  const damage = 'outward' in config.figures ? '' : damageNote(view.lines);

  const open = (row: ReportRow<RegisterLine>) => {
    if (isGroupRow(row)) return;
    // An item's opening line has no invoice id, nor has an entry without a bill, so opening either
    // does nothing.
    if (row.kind === 'day' && row.invoiceId) openBill(row.invoiceId);
    if (row.kind !== 'item') return;
    const item = { item: row.id, item_name: row.name, start_date: start, end_date: end };
    void navigate({ to: '/reports/stock-reports/ledger', search: item });
  };
  const rowClass = (row: RegisterLine) => {
    // A marked item has the grid's own colour for marks, and isn't shaded.
    if (row.kind === 'item') return classNames(styles.item, !sel.includes(row.id) && styles.shaded);
    // `sel` holds the ids of items, so a line is looked up by the item it is part of, not by its
    // own id.
    return row.partOf && sel.includes(row.partOf) ? styles.ofMarked : undefined;
  };

  // A new category clears the marks, since they name items of the old one. Switching between
  // Summary and Detailed clears `at`, because a line's id is its item's id and a running number,
  // and 'neem:3' may be another line once bills are gathered. There are no sort keys, as the lines
  // of an item must stay under it in order for the balance to run on. Loading notes count as
  // loading only while there are no rows, because the empty text is then made from them.
  return (
    <StockVariantScreen
      title={config.title}
      help={
        <>
          <p>{config.help}</p>
          <p>
            F2 marks an item, on its heading or any of its lines, and F10 then prints only the marked items.
            Enter opens the stock ledger of an item, or the bill of a line.
          </p>
        </>
      }
      prefix="register"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="register"
            {...{ patch, period, categories }}
            search={{ ...search, category }}
            all
            onCategory={value => void patch({ category: keep(value), sel: [] })}
          />
          {config.choices === 'order' && (
            <SelectField
              label="Order"
              fieldWidth="11rem"
              value={order}
              options={registerOrders}
              onValueChange={value => void patch({ order: value })}
            />
          )}
          {config.choices === 'appendix' && (
            <>
              <SelectField
                label="Sales"
                fieldWidth="10.5rem"
                value={detail ? 'detail' : 'summary'}
                options={SALES_OPTIONS}
                onValueChange={value => void patch({ detail: value === 'detail', at: '' })}
              />
              <SelectField
                label="Page nos"
                fieldWidth="14rem"
                value={pages}
                options={registerPageNumbers}
                onValueChange={value => void patch({ pages: value })}
              />
              <Checkbox
                label="Technical name"
                checked={technical}
                onCheckedChange={checked => void patch({ technical: checked })}
              />
              <Checkbox
                label="Page per item"
                checked={pageEach}
                onCheckedChange={checked => void patch({ pageEach: checked })}
              />
            </>
          )}
        </>
      }
      findPlaceholder="Item, company, page…"
      things="items"
      table={table}
      view={view}
      sortKeys={[]}
      hideable={registerTextKeys}
      pinned={config.serial ? 2 : 1}
      marksByParts
      {...state}
      loading={state.loading || (outside.isLoading && !answer?.data.rows.length)}
      emptyText={
        rows.length
          ? 'No items match these choices.'
          : notes.join(' ') || 'No stock recorded for this period.'
      }
      status={
        <>
          <span>{counted(view.lines.length, 'item')}</span>
          {damage && <span>{damage}</span>}
          <span>Quantities in units</span>
          {rows.length > 0 && notes.map(note => <span key={note}>{note}</span>)}
        </>
      }
      rowClass={rowClass}
      onOpen={open}
      openLabel="Stock ledger / bill"
      jumpLabel="Jump to item"
      jumpText={row => (row.kind === 'item' ? row.name : '')}
      namesOf={row => (row.kind === 'item' ? [row.name] : [])}
      prints={printed => [
        registerPaper(printed, {
          config,
          search,
          company,
          category: categories.find(({ id }) => id === category)?.name ?? '',
          // An empty register has them in place of its lines.
          notes: rows.length ? notes : [],
        }),
      ]}
    />
  );
}
