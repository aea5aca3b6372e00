/*
 * Shows the ledgers of several accounts in one list. The page's search holds every choice:
 * `chooseAccounts` turns type, representative and picked accounts into the ids to ask for, one
 * query fetches them all for the period, and `buildLedgerView` makes the rows and totals that
 * `LedgerScreen` shows and prints. The fields write back through `patch`, which changes the search
 * and so starts the same path again. Nothing is asked until there is at least one account and both
 * ends of the period are known.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import { getMultiLedger } from '@zarvo/native-contract/books/reports/ledgers/multi-ledger';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { optionsOf } from '~/kit/choose/options-of';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { formatCount, formatFixedAmount } from '~/kit/figures/formats';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { useAccountOptions } from '~/masters/account-picker';
import { accountTypesQuery } from '~/masters/account-queries';
import { booksQuery } from '~/runtime/books/call-books';
import { readMultiLedger } from '../ledger-answers';
import { LedgerScreen } from '../ledger-screen';
import { buildLedgerView, type LedgerAccount } from '../ledger-view';
import { chooseAccounts } from './model';
import {
  OTHER_ACCOUNTS,
  parseMultiLedgerSearch,
  AppReportsFinancialReportsMultiLedgerRoute as Route,
} from './route';

const COLUMNS = { type: true, ref: true, particulars: true };
/**
 * One shared empty list for the time before the types arrive. A fresh `[]` in each render would be
 * a new dependency each time, and the memo over `chooseAccounts` would never hold.
 */
const NO_TYPES: Pick<AccountType, 'id' | 'name'>[] = [];
/**
 * Shared for the same reason as `NO_TYPES`: the memo of the view compares its ledgers by identity.
 */
const NO_LEDGERS: LedgerAccount[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { type, rep, accounts: picked, pages, q, at } = search;
  const patch = useSearchPatch(parseMultiLedgerSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  // Used twice, in the query and in the link to a single ledger, so an account opens with the
  // period shown here.
  const dates = { start_date: period.start, end_date: period.end };

  const known = useAccountOptions();
  const { data: types = NO_TYPES, ...askedTypes } = useQuery(accountTypesQuery);
  // `options` is what the account picker offers, while `accounts` holds the ids that the query
  // asks for. The memo depends on the single values of the search, so a change of `q` or `pages`
  // does not work the choice out again.
  const { options, representatives, accounts } = useMemo(
    () => chooseAccounts(known.options, known.accounts, types, { type, rep, accounts: picked }),
    [known.options, known.accounts, types, type, rep, picked],
  );
  // An empty list would be sent as an empty text, so this flag holds the query back. With accounts
  // a1 and a2 the query gets `a1,a2`.
  const isChosen = accounts.length > 0;
  const { answer, state } = useReportAnswer(
    shownQuery(
      booksQuery(getMultiLedger, {
        query: { ...dates, accounts: accounts.join(','), order_mode: 'alphabetical' },
      }),
      ({ data }) => readMultiLedger(data),
    ),
    Boolean(isChosen && period.start && period.end),
  );
  // Without a chosen account the list is empty, even if an answer is at hand. The same fallback
  // serves while a chosen query has no answer yet.
  const ledgers = (isChosen && answer) || NO_LEDGERS;
  // `q` is applied here and is no part of the query, so typing in Find filters the ledgers at hand
  // without asking for them again.
  const view = useMemo(() => buildLedgerView(ledgers, q, true), [ledgers, q]);

  // The empty value stands for no restriction by type. The last entry is no account type of the
  // books but the fixed mark that `chooseAccounts` is given in place of an id.
  const typeOptions = [
    { value: '', label: '* All' },
    ...optionsOf(types),
    { value: OTHER_ACCOUNTS, label: 'Others (trading, cash and bank)' },
  ];
  // Undefined where no loaded type has the id, for example while the types are still loading. The
  // printed choice is then an empty text instead of a heading without a name.
  const typeName = type === OTHER_ACCOUNTS ? 'Others' : types.find(({ id }) => id === type)?.name;
  // Counts the accounts in the view, which can be fewer than those asked for: with 5 asked for and
  // 3 in the view, the status begins "3 accounts of 5 chosen".
  const kept = counted(view.accounts.length, 'account');
  // True as soon as a type or a representative is set. The accounts then follow from the loaded
  // lists, so the screen counts as loading until these are there. Without either, it can show its
  // empty text at once.
  const isAll = type !== '' || rep !== '';

  // A new type or representative empties the picked accounts in the same patch, because picks
  // would otherwise go on replacing what the new choice leaves. `loading` and `error` must stand
  // after `{...state}`, or the spread would put back the state of the query alone and hide that
  // the lists of accounts or types are loading or have failed. The printed totals include the
  // opening balances (`withOpenings`), while the status line gives `totals`.
  return (
    <LedgerScreen
      title="Multi Ledger"
      help={HELP}
      prefix="multi-ledger"
      search={search}
      patch={patch}
      fields={
        <>
          <PeriodFields prefix="multi-ledger" period={period} patch={patch} autoFocus={!at} />
          <SelectField
            label="A/c Category"
            fieldWidth="17rem"
            value={type}
            options={typeOptions}
            onValueChange={value => void patch({ type: value, accounts: [] })}
          />
          {representatives.length > 0 && (
            <SelectField
              label="Sl.Man/Grp"
              fieldWidth="15rem"
              value={rep}
              options={[
                { value: '', label: '* All' },
                ...representatives.map(name => ({ value: name, label: name })),
              ]}
              onValueChange={value => void patch({ rep: value, accounts: [] })}
            />
          )}
          <ReportMultiSelect
            dense
            label="Accounts"
            allLabel={`* All ${formatCount(options.length)}`}
            pickLabel={isAll ? undefined : 'Pick accounts'}
            value={picked}
            options={options}
            loading={known.loading}
            onChange={chosen => void patch({ accounts: chosen })}
          />
          <Checkbox
            label="Page per account"
            checked={pages}
            onCheckedChange={checked => void patch({ pages: checked })}
          />
        </>
      }
      view={view}
      columns={COLUMNS}
      paper={{ dateTitle: 'Tr.Date', descriptionTitle: 'Particulars', pagePerAccount: pages }}
      prints={() => ({
        title: 'LEDGER',
        lines: [{ label: dateRangeLine(period.start, period.end) }],
        choices: [
          typeName ? `A/c Category : ${typeName}` : '',
          rep && `Sl.Man/Grp : ${rep}`,
          picked.length ? `${counted(picked.length, 'account')} chosen` : '',
        ],
        totals: [
          {
            label: `Totals · ${kept}`,
            values: {
              debit: formatFixedAmount(view.withOpenings.debit),
              credit: formatFixedAmount(view.withOpenings.credit),
            },
          },
        ],
      })}
      onOpenAccount={({ value }) =>
        void navigate({ to: '/reports/financial-reports/ledger', search: { ...dates, account: value } })
      }
      openLabel="Open ledger / bill"
      jumpLabel="Jump to account"
      emptyText={
        isChosen
          ? 'No postings or openings for these accounts in the period.'
          : 'Choose an A/c category, a salesman / group or accounts above.'
      }
      unchosen={!isChosen && 'No accounts chosen'}
      status={
        <>
          <span>
            {kept}
            {accounts.length > view.accounts.length &&
              ` of ${formatCount(accounts.length)} chosen (the rest have no opening or postings)`}
          </span>
          <span>{counted(view.lines.length, 'posting')}</span>
          <span>Debit {formatFixedAmount(view.totals.debit ?? 0)}</span>
          <span>Credit {formatFixedAmount(view.totals.credit ?? 0)}</span>
        </>
      }
      {...state}
      loading={isChosen ? state.loading : isAll && (known.loading || askedTypes.isPending)}
      error={known.error ?? askedTypes.error ?? state.error}
    />
  );
}

/**
 * May stand below `Screen`, which reads it when it renders, after the module has run to its end.
 */
const HELP = (
  <>
    <p>
      The ledger of each chosen account in turn: the account's opening balance, its postings with the running
      balance, then its totals and closing balance. Accounts with no opening and no postings are left out.
    </p>
    <p>
      Choose an A/c category or a salesman / group to take all of its accounts, or pick accounts by hand under
      Accounts (F2). Enter on an account's heading opens its Ledger; Enter on a posting opens its bill or
      voucher. F10 prints; tick “Page per account” to start each account on a new page.
    </p>
  </>
);
