/*
 * Draws the period and product choices above a register and writes each choice back to its search.
 */
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { ItemSelect } from './item-select';
import type { StockEntriesSearch } from './stock-entries-search';

interface EntryChoicesProps {
  prefix: string;
  search: StockEntriesSearch;
  period: ReportPeriod;
  patch: SearchPatch<StockEntriesSearch>;
}

/** Which entries a register shows, before Find. */
export function EntryChoices({ prefix, search, period, patch }: EntryChoicesProps) {
  // The period takes the focus only when the search points at no entry. After a save the register
  // sets `at` to the saved entry, and its list should keep the keys.
  return (
    <>
      <PeriodFields prefix={prefix} period={period} patch={patch} autoFocus={!search.at} />
      <ItemSelect
        id={`${prefix}-product`}
        label="Product"
        width="22rem"
        placeholder="* All"
        clearLabel="* All"
        value={search.product}
        onChoose={product => void patch({ product })}
      />
    </>
  );
}
