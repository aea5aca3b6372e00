import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { counted } from '@zarvo/values/format';
import { type ReactNode, useMemo } from 'react';
import { optionsOf } from '~/kit/choose/options-of';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { SelectField } from '~/kit/fields/select';
import { formatReportAmount } from '~/kit/figures/formats';
import { KeyHint, shortcutProps, useAddHint } from '~/kit/keyboard/key-hint';
import { summedView } from '~/kit/report/column-sums';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import type { ReportSearchCommon } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { accountsQuery, accountTypesQuery } from '../account-queries';
import { accountColumns } from './columns';
import { accountListRows, chooseAccountRows, sortAccountRows } from './model';
import {
  type AccountsSearch,
  accountsSortKeys,
  parseAccountsSearch,
  AppAccountsIndexRoute as Route,
} from './route';

const NO_ACCOUNTS: Account[] = [];

/** The choices in the address. Nothing is marked, hidden or folded in this list. */
function readSearch(search: RawSearch): AccountsSearch & ReportSearchCommon {
  return { ...parseAccountsSearch(search), hide: [], sel: [], fold: [] };
}

interface AccountListProps {
  help: ReactNode;
  /** The choice between the accounts and their groups. */
  viewField: ReactNode;
}

/** Every account of the open year. */
export function AccountList({ help, viewField }: AccountListProps) {
  const search = readSearch({ ...Route.useSearch() });
  const { type, q, sort } = search;
  const patch = useSearchPatch(readSearch);
  const navigate = useNavigate();
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { answer: accounts = NO_ACCOUNTS, state } = useReportAnswer(accountsQuery, true);
  const { data: types } = useQuery(accountTypesQuery);

  const rows = useMemo(
    () => accountListRows(accounts, new Map(types?.map(({ id, name }) => [id, name]))),
    [accounts, types],
  );
  const withRep = useMemo(() => accounts.some(({ representative }) => representative.trim()), [accounts]);
  const shown = useMemo(() => ({ type: !type, rep: withRep }), [type, withRep]);
  const table = useMemo(() => accountColumns(shown), [shown]);
  const sorted = useMemo(() => sortAccountRows(rows, sort, table), [rows, sort, table]);
  const view = useMemo(
    () => summedView(chooseAccountRows(sorted, { type, q }), table),
    [sorted, type, q, table],
  );
  const { count, totals } = view;

  const addHint = useAddHint();
  const add = () => void navigate({ to: '/accounts/add' });
  const typeName = types?.find(({ id }) => id === type)?.name ?? type;
  return (
    <StockVariantScreen
      title="Head of Accounts"
      help={help}
      prefix="accounts"
      search={search}
      patch={patch}
      choicesLabel="Account choices"
      fields={
        <>
          {viewField}
          <SelectField
            id="accounts-type"
            label="A/c type"
            fieldWidth="15rem"
            options={[{ value: '', label: '* All' }, ...optionsOf(types ?? [])]}
            value={type}
            onValueChange={next => void patch({ type: next, at: '' })}
          />
        </>
      }
      findPlaceholder="Name, phone, city, GSTIN…"
      beginsAtFind
      actions={
        !readOnly && (
          <button type="button" className={toolbarButtonClass()} onClick={add} {...shortcutProps('new')}>
            Add account <KeyHint job="new" />
          </button>
        )
      }
      things="accounts"
      table={table}
      view={view}
      totalLabel={counted(count, 'account')}
      sortKeys={accountsSortKeys}
      markable={false}
      {...state}
      emptyText={
        accounts.length
          ? 'No accounts match. Change Find or the type.'
          : `No accounts yet.${readOnly ? '' : ` ${addHint}`}`
      }
      status={
        <>
          <span>{counted(count, 'account')}</span>
          <span>
            Total Dr {formatReportAmount(totals.debit)} · Cr {formatReportAmount(totals.credit)}
          </span>
        </>
      }
      onOpen={({ id }) => void navigate({ to: '/accounts/$accountId', params: { accountId: id } })}
      openLabel="Open"
      jumpLabel="Jump to account"
      namesOf={({ name, account }) => [name, account.alias, account.phone]}
      jumpText={row => (/^-?place/.test(sort) ? (row.text.place ?? '') : row.name)}
      keys={{ new: readOnly ? undefined : { run: add, label: 'Add' } }}
      prints={({ find }) => [
        { choices: [type && `A/c Type : ${typeName}`, find], emptyText: 'No accounts match.' },
      ]}
    />
  );
}
