/*
 * Draws the fields above a stock transaction report, leaving out those that the report's config or
 * its lines do not call for. No choice is held here: a field reads its value from search and
 * writes a change through patch, and the new search comes back as props. The patches written here
 * also empty sel. The batches on offer are gathered from the report's own lines, and the companies
 * from the chosen category.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { compareText } from '@zarvo/values/text-order';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { type KnownItems, useCompanyNames } from '~/reports/stock/stock-items';
import { ItemPicker } from '~/stock/item-picker';
import type { StockTransactionReportConfig } from './config';
import type { StockTransactionLine } from './model';
import { type StockTransactionSearch, stockTransactionTypes } from './search';

interface TransactionChoicesProps {
  config: StockTransactionReportConfig;
  search: StockTransactionSearch;
  patch: SearchPatch<StockTransactionSearch>;
  period: ReportPeriod;
  /**
   * Read here for nothing but the batch numbers on offer.
   */
  lines: readonly StockTransactionLine[];
  items: KnownItems<StockItem>;
  categories: readonly { id: string; name: string }[];
  hasSaleBills: boolean;
}

const ALL = { value: '', label: '* All' };
/**
 * The value is a single blank, which is truthy, so it can stand in the search as a real choice;
 * batchOptions trims it away before it looks for a batch number.
 */
const NO_BATCH = { value: ' ', label: 'No batch' };

export function TransactionChoices(props: TransactionChoicesProps) {
  const { config, search, patch, period, lines, items, categories, hasSaleBills } = props;
  const { type, category, company, batch, view, at } = search;
  const { choices, views } = config;
  // With one type there is nothing to choose, so the field needs at least two.
  const hasTypes = choices.types.length > 1;
  // The hook runs even where config.company is off, because React needs the same hooks in the same
  // order on each render.
  const companies = withChosen(useCompanyNames(category), company);
  // Going through all lines is worth keeping between renders; a report without a batch field skips
  // it.
  const batches = useMemo(() => (config.batch ? batchOptions(lines, batch) : []), [config, lines, batch]);
  // Picking an item also empties batch, and picking a category empties company, since the old
  // choice may not exist under the new one. The item and transaction fields ask for the focus
  // while at is empty.
  return (
    <>
      {config.item && (
        <ItemPicker
          id="trade-item"
          items={items.items}
          loading={items.loading}
          value={search.item}
          name={items.info.get(search.item)?.name ?? search.item_name}
          autoFocus={!at}
          onSelect={({ value, label }) =>
            void patch({ item: value, item_name: label, batch: '', sel: [], at: '' })
          }
        />
      )}
      {hasTypes && (
        <SelectField
          label="Transaction"
          fieldWidth="13rem"
          data-autofocus={at ? undefined : ''}
          value={type}
          options={stockTransactionTypes.filter(({ value }) => choices.types.includes(value))}
          onValueChange={value => void patch({ type: value, sel: [] })}
        />
      )}
      {config.category && (
        <CategorySelect
          id="trade-category"
          value={category}
          categories={categories}
          all
          onChange={value => void patch({ category: value, company: '', sel: [] })}
        />
      )}
      <PeriodFields prefix="trade" period={period} patch={patch} />
      {config.company && (
        <SelectField
          label="Manufacturer"
          fieldWidth="15rem"
          value={company}
          options={[ALL, ...companies.map(name => ({ value: name, label: name }))]}
          onValueChange={value => void patch({ company: value, sel: [] })}
        />
      )}
      {config.batch && (
        <SelectField
          label="Batch"
          fieldWidth="11rem"
          value={batch}
          options={batches}
          onValueChange={value => void patch({ batch: value, sel: [] })}
        />
      )}
      {views && (views.when?.(search) ?? true) && (
        <SelectField
          label={views.label}
          fieldWidth="13rem"
          value={view}
          options={views.options}
          onValueChange={value => void patch({ view: value, sel: [] })}
        />
      )}
      {hasSaleBills && (
        <SaleBillFields
          prefix="trade"
          search={search}
          onChange={change => void patch({ ...change, sel: [] })}
        />
      )}
    </>
  );
}

/**
 * Lines with the batches B2, none and B1, and B9 as the chosen one, give * All, B1, B2, B9, No
 * batch.
 */
function batchOptions(lines: readonly StockTransactionLine[], chosen: string) {
  const found = new Set(lines.map(line => line.text.batch ?? ''));
  // Trimming turns the value of NO_BATCH into empty text, so withChosen does not add it as a
  // number. A chosen number that the lines lack comes after the sorted ones.
  const numbers = withChosen([...found].filter(Boolean).sort(compareText), chosen.trim());
  // No batch stays on offer while it is chosen, even if the present lines all have a batch;
  // otherwise the field would hold a value that none of its options has.
  const hasNone = found.has('') || chosen === NO_BATCH.value;
  return [ALL, ...numbers.map(number => ({ value: number, label: number })), ...(hasNone ? [NO_BATCH] : [])];
}

/** The names to choose from, with one that a link has chosen: it must be seen. */
function withChosen(names: string[], chosen: string): string[] {
  // A longer list is a new array, so the caller's list is left as it was.
  return chosen && !names.includes(chosen) ? [...names, chosen] : names;
}
