/*
 * Draws the choices above the day or month list and writes each change back to the page's search.
 * It keeps no state of its own: values come in through `search`, and changes leave through
 * `patch`. Most fields go through one helper that also clears `at`, while the tax and period
 * fields use `patch` directly. The payment and GST fields appear for sales alone.
 */
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { type DayTradeKind, dayTradeNames } from './columns';
import { type DayTradeSearch, dayTradeTaxOptions, dayTradeViews } from './route';

/**
 * The parent screen owns the period and the categories and passes them in, so the fields and the
 * query work from the same dates.
 */
interface DayChoicesProps {
  kind: DayTradeKind;
  search: DayTradeSearch;
  patch: SearchPatch<DayTradeSearch>;
  period: ReportPeriod;
  categories: readonly { id: string; name: string }[];
}

export function DayChoices({ kind, search, patch, period, categories }: DayChoicesProps) {
  // Merges a choice with an empty `at`, because a row remembered from the old list may not be in
  // the new one. Choosing returns, for example, patches `{ returns: true, at: '' }`. Changing the
  // view also empties `sort`. The category field takes the focus on opening just when `at` is
  // empty.
  const choose = (choice: Partial<DayTradeSearch>) => void patch({ ...choice, at: '' });
  return (
    <>
      <CategorySelect
        id="day-trade-category"
        value={search.category}
        categories={categories}
        all
        autoFocus={!search.at}
        onChange={category => choose({ category })}
      />
      <PeriodFields prefix="day-trade" period={period} patch={patch} />
      <SelectField
        id="day-trade-tax"
        label="Tax"
        fieldWidth="8.5rem"
        value={search.tax}
        options={dayTradeTaxOptions}
        onValueChange={tax => void patch({ tax })}
      />
      <SelectField
        id="day-trade-returns"
        label={dayTradeNames[kind]}
        fieldWidth="11rem"
        value={search.returns ? 'R' : 'B'}
        options={[
          { value: 'B', label: dayTradeNames[kind] },
          { value: 'R', label: 'Returns' },
        ]}
        onValueChange={type => choose({ returns: type === 'R' })}
      />
      {kind === 'sales' && <SaleBillFields prefix="day-trade" search={search} onChange={choose} />}
      <SelectField
        id="day-trade-view"
        label="View"
        fieldWidth="10rem"
        value={search.view}
        options={dayTradeViews}
        onValueChange={view => choose({ view, sort: '' })}
      />
    </>
  );
}
