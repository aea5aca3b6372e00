/*
 * Shows the customers with their contact and licence details, and prints all or the marked ones.
 * Two queries, accounts and account types, are joined into rows; the choices in the address then
 * make the view from those rows. The controls patch the address and nothing else, and a change
 * there runs only the second step again.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { accountsQuery, accountTypesQuery } from '~/masters/account-queries';
import { customerTable } from './columns';
import { buildCustomerListLines, toCustomerListRows } from './model';
import {
  customerListColumns,
  customerListOrderOptions,
  parseCustomerListSearch,
  AppReportsSpecialReportsCustomerListRoute as Route,
} from './route';

/**
 * Stand in while a query has no data. An empty array written inside the component would be a new
 * one on each render and make the memos below run every time.
 */
const NO_ACCOUNTS: Account[] = [];
const NO_TYPES: Pick<AccountType, 'id' | 'name'>[] = [];
const NOT_SORTED: string[] = [];

/**
 * The name is both value and label, so the address holds names of types and areas, as the model
 * expects.
 */
const namedOptions = (names: readonly string[]) => names.map(name => ({ value: name, label: name }));

export function Screen() {
  const search = Route.useSearch();
  const { order, types: chosen, areas, q, at } = search;
  const patch = useSearchPatch(parseCustomerListSearch);
  const navigate = useNavigate();
  const { data: accounts = NO_ACCOUNTS, ...asked } = useQuery(accountsQuery);
  const { data: types = NO_TYPES, ...askedTypes } = useQuery(accountTypesQuery);

  // Kept apart from the view below, so that typing in Find does not join accounts and types again.
  const rows = useMemo(() => toCustomerListRows(accounts, types), [accounts, types]);
  const view = useMemo(
    () => buildCustomerListLines(rows, { order, types: chosen, areas, q }, customerTable),
    [rows, order, chosen, areas, q],
  );

  // Group headings are rows too but have no account to open. The id of a line is that of its
  // account.
  const open = (row: ReportRow) => {
    if (!isGroupRow(row)) void navigate({ to: '/accounts/$accountId', params: { accountId: row.id } });
  };
  // Describes the sheet from the rows that the list hands over and from the choices in force, so
  // that a printed list tells how it was narrowed. With no areas chosen that entry is an empty
  // text.
  const paper = ({ shown: printed, marked, find }: PrintedList<ReportLine>): ReportPaper => ({
    title: 'CUSTOMERS LIST',
    // The marked names stand without the groups as headings: they may be a few out of many.
    rows: marked ? printed.filter(row => !isGroupRow(row)) : printed,
    groupWide: isGroupRow,
    choices: [
      `Order : ${customerListOrderOptions.find(({ value }) => value === order)?.label}`,
      chosen.length ? `Types : ${chosen.join(', ')}` : 'All account types',
      areas.length ? `Areas : ${areas.join(', ')}` : '',
      find,
      marked,
    ],
    totals: [],
  });

  // Changing the types also clears the areas, because the areas on offer depend on the types and
  // an old one could leave the list empty. Sorting the type names is done on the new array from
  // map, so the query's data stays untouched. The screen counts as loading until both queries have
  // settled, shows an error of either, and Retry asks both again.
  return (
    <StockVariantScreen
      title="List of Customers"
      help={HELP}
      prefix="customer-list"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            label="Order"
            fieldWidth="12rem"
            data-autofocus={at ? undefined : ''}
            value={order}
            options={customerListOrderOptions}
            onValueChange={value => void patch({ order: value })}
          />
          <ReportMultiSelect
            dense
            label="Types"
            allLabel="* All"
            value={chosen}
            options={namedOptions(types.map(({ name }) => name).sort())}
            onChange={names => void patch({ types: names, areas: [] })}
          />
          <ReportMultiSelect
            dense
            label="Areas"
            allLabel="* All"
            value={areas}
            options={namedOptions(view.areas)}
            onChange={names => void patch({ areas: names })}
          />
        </>
      }
      findPlaceholder="Name, place, mobile…"
      things="names"
      pinned={2}
      table={customerTable}
      view={view}
      sortKeys={NOT_SORTED}
      hideable={customerListColumns}
      jumpLabel="Jump to name"
      onOpen={open}
      openLabel="Open account"
      emptyText={accounts.length ? 'No names match these choices.' : 'No accounts.'}
      prints={list => [paper(list)]}
      loading={asked.isPending || askedTypes.isPending}
      updating={asked.isFetching && !asked.isPending}
      error={asked.error ?? askedTypes.error}
      retry={() => void Promise.all([asked.refetch(), askedTypes.refetch()])}
    />
  );
}

/**
 * Names the details of the list in words, so it has to keep step with the columns and the choices
 * above.
 */
const HELP = (
  <>
    <p>
      The customers with their place, mobile, licence numbers, GSTIN and Aadhaar. Choose the account types and
      areas; order alphabetically, by account type or by area.
    </p>
    <p>
      F2 marks names and F10 prints the marked names (or all when none is marked). Enter opens the account.
      Columns with nothing recorded are left out; Columns hides others from the screen and the print.
    </p>
  </>
);
