/*
 * Shows the technical stock statement, by item or by company, from one answer of the books.
 * Choices are kept in the address and changed by patches; the columns follow from the view, and
 * the lines from the rows, the items, the choices and those columns. Changing the view or the zero
 * balances therefore asks the books for nothing new. Opening a company leads back to the same
 * screen by item, searching for that company.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  type CumulativeStockRow,
  getCumulativeStock,
} from '@zarvo/native-contract/books/reports/stock/cumulative-stock';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportGroup, undefinedGroupLabel } from '~/kit/report/report-view';
import { booksQuery } from '~/runtime/books/call-books';
import { unsoldNotes } from '../damage-note';
import { ItemStockScreen } from '../item-stock-screen';
import { CategoryPeriodFields, NamesSelect } from '../stock-fields';
import {
  itemNames,
  stateWithItems,
  useBareItems,
  useCompanyParticulars,
  useRequiredCategory,
} from '../stock-items';
import { techStockColumns, techStockPaper } from './columns';
import { buildTechStockStatement } from './model';
import {
  parseTechStockSearch,
  AppReportsStockReportsTechStockStatementRoute as Route,
  techStockHideable,
  techStockSortKeys,
  techStockViews,
} from './route';

/**
 * One shared empty list, so that the memo below sees the same rows on every render without an
 * answer.
 */
const NO_ROWS: CumulativeStockRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { tech, zero, sort, q } = search;
  const isCompanies = search.view === 'company';
  const patch = useSearchPatch(parseTechStockSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useBareItems();
  const { category, categories, nameOf, gate } = useRequiredCategory(search.category, patch);
  const company = useCompanyParticulars();
  // Rows without stock are always requested, whatever the checkbox says; the model drops them
  // while zero is off.
  const query = { start_date: start, end_date: end, include_zero: 'true' } as const;
  // Nothing is asked until the period has both a start and an end.
  const { answer, state } = useReportAnswer(booksQuery(getCumulativeStock, { query }), Boolean(start && end));

  const rows = answer?.data.rows ?? NO_ROWS;
  // Memoized because the table is a dependency of the statement below: a new object on each render
  // would build the statement again each time.
  const table = useMemo(() => techStockColumns(search.view), [search.view]);
  const view = useMemo(
    () =>
      buildTechStockStatement(rows, items.info, { category, tech, view: search.view, zero, sort, q }, table),
    [rows, items.info, category, tech, search.view, zero, sort, q, table],
  );
  // Offers only the technical names that occur in the chosen category, followed by the label for
  // undefined names. The list comes from the items rather than the rows, so a name can be chosen
  // even if nothing of it moved in the period.
  const technicalNames = useMemo(() => {
    const ofCategory = items.items.filter(item => item.category === category);
    return [...itemNames(ofCategory, 'technical_name'), undefinedGroupLabel];
  }, [items, category]);
  // Headings are counted in the built view, so only companies left after the filters go into the
  // total's label.
  const groups = view.rows.filter(isGroupRow).length;
  // By company the Outward column is hidden and only sales to dealers and farmers show, so returns
  // to suppliers and damage have to be told in notes. By item none are needed.
  const notes = isCompanies ? unsoldNotes(view.lines) : [];

  // The company's group value becomes the search text, while the category, period and technical
  // names stay as they are. Clearing at starts the item list without what it held for the
  // companies.
  const openCompany = ({ value }: ReportGroup) =>
    void navigate({ to: '.', search: { ...search, view: 'item', q: value, at: '' } });

  // Changing the category empties the technical names, which were offered for the old one, and
  // changing the view empties the marks. The summary flag has to agree with the one the model sets
  // for the company view. The print callback receives the printed list's marks, search text and
  // total, and adds the groups and notes worked out above.
  return (
    <ItemStockScreen
      title="Tech. Stock Statement"
      help={HELP}
      prefix="tech"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="tech"
            {...{ patch, period, categories }}
            search={{ ...search, category }}
            onCategory={value => void patch({ category: value, tech: [] })}
          />
          <NamesSelect
            label="Technical"
            options={technicalNames}
            value={tech}
            loading={items.loading}
            onChange={value => void patch({ tech: value })}
          />
          <SelectField
            id="tech-view"
            label="View"
            fieldWidth="11rem"
            value={search.view}
            options={techStockViews}
            onValueChange={value => void patch({ view: value, sel: [] })}
          />
          <Checkbox
            id="tech-zero"
            label="Zero balances"
            checked={zero}
            onCheckedChange={checked => void patch({ zero: checked })}
          />
        </>
      }
      table={table}
      view={view}
      summary={isCompanies}
      sortKeys={techStockSortKeys}
      hideable={techStockHideable}
      {...stateWithItems(state, items, view)}
      {...gate}
      period={period}
      hasRows={rows.length > 0}
      groups={isCompanies && 'companies'}
      notes={notes}
      onOpenGroup={isCompanies ? openCompany : undefined}
      openLabel={isCompanies ? 'Company items' : 'Stock ledger'}
      jumpLabel={isCompanies ? 'Jump to company' : 'Jump to item'}
      prints={printed => [
        techStockPaper(printed, { search, category: nameOf(category), company, groups, notes }),
      ]}
    />
  );
}

/**
 * The descriptions of the company view, zero balances and opening a company mirror the handlers
 * and the model, and need changing with them.
 */
const HELP = (
  <>
    <p>
      Opening, inward, outward and closing stock of a category's items in technical name order, with a line
      for each company, and the sales from the start of the year (Cum. sales).
    </p>
    <p>
      View Company wise gives one line per company with the sales to dealers (credit customers) and to farmers
      (cash sales). Zero balances adds the items without stock or movement. Enter on a company opens its
      items.
    </p>
    <p>
      Click a column title to sort within the groups; the page address keeps every choice. F2 marks items; F10
      then prints only the marked items.
    </p>
  </>
);
