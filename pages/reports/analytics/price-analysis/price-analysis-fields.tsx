/*
 * Draws the filter fields of both price reports and writes each change into the search. The price
 * report alone offers the side, along with the cash choice for purchases or the sale bill filters
 * for sales; period, party, company and group serve both. The choices on offer come from the
 * caller, worked out from the report's lines.
 */
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { NamesSelect } from '~/reports/stock/stock-fields';
import type { PriceReport } from './lines';
import type { priceAnalysisFilterOptions } from './model';
import { type PriceAnalysisSearch, priceAnalysisSides } from './route';

interface PriceAnalysisFieldsProps {
  report: PriceReport;
  prefix: string;
  trade: 'sales' | 'purchases';
  search: PriceAnalysisSearch;
  patch: SearchPatch<PriceAnalysisSearch>;
  period: ReportPeriod;
  options: ReturnType<typeof priceAnalysisFilterOptions>;
  loading: boolean;
}

/**
 * Each change made here also empties `sel`. A new side drops the chosen parties and `at` too, but
 * keeps companies and groups. A new company choice drops the chosen groups, because the groups on
 * offer depend on the companies and an old one might no longer be among them.
 */
export function PriceAnalysisFields(props: PriceAnalysisFieldsProps) {
  const { report, prefix, trade, search, patch, period, options, loading } = props;
  // While `at` is set, neither the side nor the period asks for the focus.
  const { side, cash, party, mfr, group, at } = search;
  // The first field takes the focus: the side in the price report, the period in the other, which
  // has no side field.
  const ofPrices = report === 'price';
  return (
    <>
      {ofPrices && (
        <SelectField
          id={`${prefix}-side`}
          label="Type"
          fieldWidth="10rem"
          data-autofocus={at ? undefined : ''}
          value={side}
          options={priceAnalysisSides}
          onValueChange={value => void patch({ side: value, party: [], sel: [], at: '' })}
        />
      )}
      <PeriodFields prefix={prefix} period={period} patch={patch} autoFocus={!ofPrices && !at} />
      {ofPrices && trade === 'purchases' && (
        <Checkbox
          id={`${prefix}-cash`}
          label="Cash bills"
          checked={cash}
          onCheckedChange={value => void patch({ cash: value, sel: [] })}
        />
      )}
      {ofPrices && trade === 'sales' && (
        <SaleBillFields
          prefix={prefix}
          search={search}
          onChange={change => void patch({ ...change, sel: [] })}
        />
      )}
      <NamesSelect
        label={trade === 'sales' ? 'Customer' : 'Supplier'}
        options={options.parties}
        value={party}
        loading={loading}
        onChange={value => void patch({ party: value, sel: [] })}
      />
      <NamesSelect
        label="Company"
        options={options.manufacturers}
        value={mfr}
        loading={loading}
        onChange={value => void patch({ mfr: value, group: [], sel: [] })}
      />
      <NamesSelect
        label="Group"
        options={options.groups}
        value={group}
        loading={loading}
        onChange={value => void patch({ group: value, sel: [] })}
      />
    </>
  );
}
