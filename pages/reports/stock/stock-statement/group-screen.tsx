/*
 * Shows the stock statement by item group. Screen takes the choices from the route's search and
 * hands them to StockStatement, together with the patch function that writes changes back and the
 * GroupChoices fields to draw. A change in a field goes through patch into the search and returns
 * from there as new props, so no choice is held in local state here.
 */
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { NamesSelect, ReturnsSelect, StockUnitSelect } from '../stock-fields';
import { itemNames } from '../stock-items';
import { defaultUnitForCategory, parseGroupStatementSearch } from '../stock-statement-search';
import { AppReportsStockReportsGroupStatementRoute as Route } from './route';
import { StockStatement } from './statement';
import type { StatementChoicesProps } from './statement-choices';

/**
 * Group rows open only while Summary is ticked. itemsOf then returns the group's id as `at`, and
 * StockStatement adds `summary: false`, which lists the items with that group as the place to go
 * to. With Summary unticked it returns undefined, and opening a group row does nothing.
 */
export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseGroupStatementSearch);
  return (
    <StockStatement
      title="Group Wise Stock Statement"
      help={HELP}
      prefix="group"
      findPlaceholder="Group, item, company…"
      Choices={GroupChoices}
      search={search}
      patch={patch}
      itemsOf={group => (search.summary ? { at: group.id } : undefined)}
    />
  );
}

function GroupChoices({ search, patch, period, items, categories }: StatementChoicesProps) {
  const { category, mfr, unit, returns, summary, zero, at } = search;
  // The names offered follow the category: with an empty category the companies of all known items
  // are listed, otherwise only those of items in it.
  const companies = useMemo(
    () =>
      itemNames(
        category ? items.items.filter(item => item.category === category) : items.items,
        'company_name',
      ),
    [items, category],
  );
  // The chosen companies are cleared because the new category may not have them, and a leftover
  // name would filter the list without being among the options. The unit changes along with the
  // category, but only if its id is found; for an id that isn't in the list the spread adds
  // nothing and the unit stays as it was.
  const chooseCategory = (id: string) => {
    const chosen = categories.find(known => known.id === id);
    void patch({ category: id, mfr: [], ...(chosen && { unit: defaultUnitForCategory(chosen.name) }) });
  };
  return (
    <>
      <CategorySelect
        id="group-category"
        value={category}
        categories={categories}
        all
        autoFocus={!at}
        onChange={chooseCategory}
      />
      <PeriodFields prefix="group" period={period} patch={patch} />
      <NamesSelect
        label="Company"
        options={companies}
        value={mfr}
        loading={items.loading}
        onChange={value => void patch({ mfr: value })}
      />
      <StockUnitSelect id="group-unit" value={unit} onChange={value => void patch({ unit: value })} />
      <ReturnsSelect id="group-returns" value={returns} onChange={value => void patch({ returns: value })} />
      <Checkbox
        id="group-summary"
        label="Summary"
        checked={summary}
        onCheckedChange={checked => void patch({ summary: checked })}
      />
      <Checkbox
        id="group-zero"
        label="Zero rows"
        checked={zero}
        onCheckedChange={checked => void patch({ zero: checked })}
      />
    </>
  );
}

const HELP = (
  <>
    <p>
      Opening, receipts, issues and closing stock of each item group for the period. Quantities are in litres
      / kg, and in tonnes for fertiliser categories. Choose companies for the company-wise statement.
    </p>
    <p>
      Enter on a group lists its items; Enter on an item opens its stock ledger. Untick Summary to see every
      item under its group.
    </p>
    <p>
      Click a column title to sort by it; Shift+click sorts within it. Every choice is kept in the page
      address. F2 marks items; F10 prints.
    </p>
  </>
);
