/*
 * Lays out the filter fields of a monthly report. Each field reads its value from `search` and
 * sends a change through `patch`, so the component keeps no choices of its own. The fields that
 * reports share are built first, and the switch then places those that belong to the report. A
 * change that makes another choice meaningless clears it in the same patch.
 */
import { useQuery } from '@tanstack/react-query';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { Checkbox } from '~/kit/fields/checkbox';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import type { AccountOption } from '~/masters/account-lookup';
import { NamesSelect } from '~/reports/stock/stock-fields';
import { booksQuery } from '~/runtime/books/call-books';
import type { MonthlyFilterChoices } from './model';
import {
  type MonthlyReport,
  type MonthlySearch,
  monthlyByOptions,
  monthlyProductRowsOptions,
  monthlyPurchaseRowsOptions,
} from './route';

interface MonthChoicesProps {
  report: MonthlyReport;
  search: MonthlySearch;
  /**
   * Each field hands over only what it changes, along with whatever has to be emptied with it.
   */
  patch: SearchPatch<MonthlySearch>;
  period: ReportPeriod;
  /** The groups and parties of the answer; `loading` until there is one. */
  choices: MonthlyFilterChoices;
  /**
   * Passed to the group and party fields alone; the companies come from a query of their own.
   */
  loading: boolean;
  /**
   * Offered only for products by technical name.
   */
  categories: readonly { id: string; name: string }[];
  /**
   * Offered only for purchases.
   */
  suppliers: readonly AccountOption[];
}

export function MonthChoices(props: MonthChoicesProps) {
  const { report, search, patch, period, choices, loading, categories, suppliers } = props;
  const { rows, by, at } = search;
  // A hook has to run on every render, so the query is switched off for receipts, which have no
  // company field, instead of being skipped.
  const companies = useQuery({ ...booksQuery(getExtraOptions), enabled: report !== 'receipts' });
  const isTechnical = rows === 'technical';

  // The field that comes first in a report is the one marked for focus, and only while `at` is
  // empty. The period comes first for customers alone.
  const periodFields = (
    <PeriodFields prefix="month" period={period} patch={patch} autoFocus={report === 'customers' && !at} />
  );
  // Shared by customers and products, the two reports made from sale bills. A change of the bill
  // filters empties `sel` in the same patch.
  const returnsAndBills = (
    <>
      <Checkbox
        id="month-returns"
        label="Include returns"
        checked={search.returns}
        onCheckedChange={returns => void patch({ returns })}
      />
      <SaleBillFields
        prefix="month"
        search={search}
        onChange={change => void patch({ ...change, sel: [] })}
      />
    </>
  );
  const company = (
    <NamesSelect
      label="Company"
      options={companies.data?.data.manufacturers ?? []}
      value={search.mfr}
      loading={companies.isPending}
      onChange={mfr => void patch({ mfr })}
    />
  );
  // The chosen groups are names of areas or of representatives, so they cannot outlive a change
  // from one to the other.
  const groupBy = (
    <SelectField
      id="month-by"
      label="Group by"
      fieldWidth="12rem"
      data-autofocus={report === 'receipts' && !at ? '' : undefined}
      value={by}
      options={monthlyByOptions}
      onValueChange={value => void patch({ by: value, group: [] })}
    />
  );
  // The options come in capitals, and `buildMonthlyLines` compares them without regard to case.
  const group = (label: string) => (
    <NamesSelect
      label={label}
      options={choices.groups}
      value={search.group}
      loading={loading}
      onChange={value => void patch({ group: value })}
    />
  );
  // The options carry the key by which the lines are filtered: ids of customers, but names of
  // technicals.
  const party = (label: string) => (
    <NamesSelect
      label={label}
      options={choices.parties}
      value={search.party}
      loading={loading}
      onChange={value => void patch({ party: value })}
    />
  );
  // The label of the chosen grouping also names the filter beside it: with `by` at 'area' the
  // field is called 'Area'.
  const grouping = monthlyByOptions.find(({ value }) => value === by)?.label ?? '';

  // Every kind of report returns from its own case; there is no default to catch a new one.
  switch (report) {
    case 'customers':
      return (
        <>
          {periodFields}
          {returnsAndBills}
          {company}
          {groupBy}
          {group(grouping)}
          {party('Customer')}
        </>
      );
    case 'receipts':
      return (
        <>
          {groupBy}
          {periodFields}
          {group(grouping)}
          {party('Customer')}
        </>
      );
    // Switching Rows clears the parties, the companies and the category, since technical rows are
    // narrowed by category and name, group rows by company. `rows` may by its type also be 'item',
    // which this field does not offer, hence the choice between two values.
    case 'products':
      return (
        <>
          <SelectField
            id="month-rows"
            label="Rows"
            fieldWidth="12rem"
            data-autofocus={at ? undefined : ''}
            value={isTechnical ? 'technical' : 'group'}
            options={monthlyProductRowsOptions}
            onValueChange={value => void patch({ rows: value, party: [], mfr: [], category: '' })}
          />
          {periodFields}
          {returnsAndBills}
          {isTechnical ? (
            <>
              <CategorySelect
                id="month-category"
                value={search.category}
                categories={categories}
                all
                onChange={category => void patch({ category })}
              />
              {party('Technical')}
            </>
          ) : (
            company
          )}
        </>
      );
    // Switching Rows clears nothing here, because supplier, company and group are kept by the
    // parser for both kinds of rows. The focus mark sits on a wrapper around the supplier field.
    case 'purchases':
      return (
        <>
          <div data-autofocus={at ? undefined : ''}>
            <Field label="Supplier" htmlFor="month-supplier" width="19rem">
              <SearchableSelect
                id="month-supplier"
                placeholder="* All"
                searchPlaceholder="Search suppliers…"
                allowClear
                clearLabel="* All suppliers"
                options={suppliers}
                value={search.supplier}
                onValueChange={supplier => void patch({ supplier })}
              />
            </Field>
          </div>
          {periodFields}
          {company}
          <SelectField
            id="month-rows"
            label="Rows"
            fieldWidth="9rem"
            value={rows === 'group' ? 'group' : 'item'}
            options={monthlyPurchaseRowsOptions}
            onValueChange={value => void patch({ rows: value })}
          />
          {group('Group')}
        </>
      );
  }
}
