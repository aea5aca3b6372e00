/*
 * Shows the fields that narrow a bill report, with a different set for sales, purchases and the
 * daily detail. The current values come from the search of the address, and a choice is written
 * back there through the patch, so no state is held here. Most fields go through one helper that
 * also clears the marked bills.
 */
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { NamesSelect } from '~/reports/stock/stock-fields';
import type { BillWiseLines } from './model';
import { type BillWiseSearch, billWiseChannelOptions } from './route';
import type { BillWiseKind } from './titles';

const TYPES = [
  { value: 'B', label: 'Bills' },
  { value: 'R', label: 'Returns' },
] as const;

/**
 * The kind decides which fields appear: purchases have no payment or GST choice, and only the
 * daily detail has a channel, in place of series and type.
 */
interface BillChoicesProps {
  kind: BillWiseKind;
  search: BillWiseSearch;
  patch: SearchPatch<BillWiseSearch>;
  period: ReportPeriod;
  categories: readonly { id: string; name: string }[];
  /** The bill series to choose from; none before there is an answer. */
  series: BillWiseLines['series'] | undefined;
}

export function BillChoices({ kind, search, patch, period, categories, series }: BillChoicesProps) {
  /** The marks go, since they were of other bills. */
  const choose = (choice: Partial<BillWiseSearch>) => void patch({ ...choice, sel: [] });
  // The daily detail cannot offer all categories, since it is not asked for without one. The
  // category takes the focus only if the address names no row to return to. Changing the type
  // empties the series, because the list of series comes with the answer and that is another one
  // for returns.
  return (
    <>
      <CategorySelect
        id="bill-category"
        value={search.category}
        categories={categories}
        all={kind !== 'daily'}
        autoFocus={!search.at}
        onChange={category => choose({ category })}
      />
      <PeriodFields prefix="bill" period={period} patch={patch} />
      {kind !== 'purchases' && <SaleBillFields prefix="bill" search={search} onChange={choose} />}
      {kind === 'daily' ? (
        <SelectField
          id="bill-channel"
          label="Bills"
          fieldWidth="9rem"
          value={search.channel}
          options={billWiseChannelOptions}
          onValueChange={channel => choose({ channel })}
        />
      ) : (
        <>
          <NamesSelect
            label="Series"
            options={series ?? []}
            value={search.series}
            loading={series === undefined}
            onChange={chosen => choose({ series: chosen })}
          />
          <SelectField
            id="bill-returns"
            label="Type"
            fieldWidth="8rem"
            value={search.returns ? 'R' : 'B'}
            options={TYPES}
            onValueChange={type => choose({ returns: type === 'R', series: [] })}
          />
        </>
      )}
    </>
  );
}
