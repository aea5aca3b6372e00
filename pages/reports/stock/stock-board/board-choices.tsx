/*
 * Shows the choices of the stock board and writes each change back into the search through
 * `patch`. Item names for the manufacturer and technical fields are drawn from the items of the
 * chosen categories. Some changes therefore reset others: a new order clears the summary, the
 * marks and the current line, and new categories clear the chosen manufacturers and technical
 * names, which might no longer be on offer.
 */
import { useMemo } from 'react';
import { optionsOf } from '~/kit/choose/options-of';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { AsOnField, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { BelowZeroSelect, NamesSelect } from '../stock-fields';
import { itemNames, useBareItems, type useCategories } from '../stock-items';
import { type StockBoardSearch, stockBoardOrders } from './route';

interface BoardChoicesProps {
  search: StockBoardSearch;
  patch: SearchPatch<StockBoardSearch>;
  /**
   * The day up to which stock is told; its field writes to `as_on`.
   */
  day: ReportPeriod;
  /**
   * The categories come from the parent, whereas the items are read in this component. The two
   * have loading states of their own.
   */
  known: ReturnType<typeof useCategories>;
}

export function BoardChoices({ search, patch, day, known }: BoardChoicesProps) {
  const { order, categories, mfr, tech, summary, zero, negative, at } = search;
  const { items, loading } = useBareItems();
  // Decides which fields are on offer. A manufacturer chosen in another order keeps its field
  // after a switch to the technical order, so the user can still see and clear the filter.
  const isTechnical = order === 'technical';
  // No chosen category means all items, not none. With categories chosen, an item counts when its
  // category is among them.
  const chosen = useMemo(
    () => items.filter(({ category }) => !categories.length || categories.includes(category)),
    [items, categories],
  );
  // Taken from the narrowed items, so that with one category chosen the list offers just the
  // companies that have items in it. The technical names below work the same way.
  const companies = useMemo(() => itemNames(chosen, 'company_name'), [chosen]);
  const technical = useMemo(() => itemNames(chosen, 'technical_name'), [chosen]);
  // Each order has choices of its own, but a choice that is in force stays in sight.
  return (
    <>
      <SelectField
        id="board-order"
        label="Order"
        fieldWidth="12rem"
        data-autofocus={at ? undefined : ''}
        value={order}
        options={stockBoardOrders}
        onValueChange={value => void patch({ order: value, summary: false, sel: [], at: '' })}
      />
      <NamesSelect
        label="Category"
        options={optionsOf(known.categories)}
        value={categories}
        loading={known.loading}
        onChange={value => void patch({ categories: value, mfr: [], tech: [] })}
      />
      <AsOnField prefix="board" period={day} onDate={date => void patch({ as_on: date })} />
      {isTechnical && (
        <Checkbox
          id="board-summary"
          label="Summary"
          checked={summary}
          onCheckedChange={checked => void patch({ summary: checked, at: '' })}
        />
      )}
      {(!isTechnical || mfr.length > 0) && (
        <NamesSelect
          label="Manufacturer"
          options={companies}
          value={mfr}
          loading={loading}
          onChange={value => void patch({ mfr: value })}
        />
      )}
      {(isTechnical || tech.length > 0) && (
        <NamesSelect
          label="Technical"
          options={technical}
          value={tech}
          loading={loading}
          onChange={value => void patch({ tech: value })}
        />
      )}
      <BelowZeroSelect
        id="board-negative"
        value={negative}
        onChange={value => void patch({ negative: value })}
      />
      {(order !== 'company' || zero) && (
        <Checkbox
          id="board-zero"
          label="Zero balances"
          checked={zero}
          onCheckedChange={checked => void patch({ zero: checked })}
        />
      )}
    </>
  );
}
