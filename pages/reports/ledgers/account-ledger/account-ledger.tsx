/*
 * Draws the ledger of one account for whichever variant it is given. The variant's entry in
 * `ledgerVariants` brings the texts, columns, paper and query, while the search brings the
 * account, category, period and Find text. Once the needed choices are made, the query's answer
 * becomes a single ledger, `buildLedgerView` narrows it by the Find text, and `LedgerScreen` shows
 * and prints the result. The fields write back to the search through `patch`, which starts the
 * same path again.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { listCategories } from '@zarvo/native-contract/books/items/items';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatBalance, formatCount, formatFixedAmount } from '~/kit/figures/formats';
import { CategorySelect } from '~/kit/report/category-choice';
import { usePaperWaits } from '~/kit/report/paper-waits';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { AccountPicker, useAccountOptions } from '~/masters/account-picker';
import { booksQuery } from '~/runtime/books/call-books';
import { LedgerScreen } from '../ledger-screen';
import { buildLedgerView, type LedgerRow } from '../ledger-view';
import { type LedgerVariantSearch, parseLedgerVariantSearch } from './route';
import { type LedgerVariantName, ledgerVariants } from './variants';

/**
 * Stands in for the categories until they load, and for good in the variants that do not ask for
 * them.
 */
const NO_CATEGORIES: { id: string; name: string }[] = [];

interface AccountLedgerProps {
  variant: LedgerVariantName;
  search: LedgerVariantSearch;
}

/** The screen of one account's postings, all of them or the part that the variant is about. */
export function AccountLedger({ variant, search }: AccountLedgerProps) {
  const { title, help, printTitle, heading, columns, paper, accountTypes, query } = ledgerVariants[variant];
  // Only these two variants change the screen's behaviour here: one adds a category to choose, the
  // other opens a day rather than a posting. The remaining differences come from the variant's
  // settings.
  const [byCategory, byDay] = [variant === 'category', variant === 'sales'];
  const { account, q, at } = search;
  const patch = useSearchPatch(parseLedgerVariantSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;

  const accounts = useAccountOptions(accountTypes);
  // Empty until the accounts have loaded, and also when the id is not among the types the variant
  // offers; the page title then goes without a name.
  const name = accounts.options.find(({ value }) => value === account)?.label ?? '';
  const { data: categories = NO_CATEGORIES, isLoading } = useQuery({
    ...booksQuery(listCategories),
    enabled: byCategory,
  });
  // The printed heading names the category, so paper has to wait until the list that holds the
  // name is there.
  usePaperWaits(isLoading);
  // A sole category counts as chosen without being written to the search. With one category `c1`
  // and none in the search the result is `c1`; with two it stays empty until one is picked.
  const [only, other] = categories;
  const category = search.category || (only && !other ? only.id : '');

  const isChosen = account !== '' && (!byCategory || category !== '');
  // The query is built on every render, even from empty choices; the flag tells whether it is
  // complete enough to ask.
  const { answer, state } = useReportAnswer(
    query({ account, category, start_date: start, end_date: end }),
    Boolean(isChosen && start && end),
  );
  // Sets aside any answer still at hand while the choice is incomplete, so postings do not stand
  // under an empty choice.
  const ledger = isChosen ? answer : undefined;
  // Find narrows the view but leaves `ledger` whole. The status therefore takes the balances and
  // the full count from `ledger`, and the number shown from the view.
  const view = useMemo(() => buildLedgerView(ledger ? [ledger] : [], q), [ledger, q]);

  // A row of the sales variant can stand for a whole day, so it opens the plain ledger with both
  // dates set to it: a row of 2026-05-02 opens 2026-05-02 to 2026-05-02.
  const openDay = ({ date }: LedgerRow) =>
    void navigate({
      to: '/reports/financial-reports/ledger',
      search: { account, start_date: date, end_date: date },
    });

  // A new account or category also clears `at`, because a place in the old list means nothing in
  // the new one. While `at` is set the user is returning to a line, so neither the account nor the
  // category takes the focus. An opening balance of null leaves its figure out of the status,
  // whereas zero is shown.
  return (
    <LedgerScreen
      title={title}
      pageTitle={name ? `${name} — ${title}` : title}
      help={
        <Help
          text={help}
          opens={byDay ? "a day opens that day's Ledger" : 'a posting opens its bill or voucher'}
        />
      }
      prefix={`${variant}-ledger`}
      search={search}
      patch={patch}
      fields={
        <>
          {byCategory && (
            <CategorySelect
              id="category-ledger-category"
              value={category}
              categories={categories}
              all={false}
              autoFocus={!at}
              onChange={chosen => void patch({ category: chosen, at: '' })}
            />
          )}
          <AccountPicker
            id={`${variant}-ledger-account`}
            value={account}
            options={accounts.options}
            loading={accounts.loading}
            autoFocus={!at && !byCategory}
            onSelect={({ value }) => void patch({ account: value, at: '' })}
          />
          <PeriodFields prefix={`${variant}-ledger`} period={period} patch={patch} />
        </>
      }
      view={view}
      columns={columns}
      paper={paper}
      prints={() => ({
        title: printTitle,
        about: name,
        lines: [
          {
            label: [`${heading} : `, <b key="name">{name.toUpperCase()}</b>],
            value: byCategory && [
              'Category : ',
              <b key="category">{categories.find(({ id }) => id === category)?.name}</b>,
            ],
          },
          { label: dateRangeLine(start, end) },
        ],
      })}
      {...(byDay && { onOpenPosting: openDay, openLabel: "Day's ledger" })}
      legend={[['list', 'Account list']]}
      emptyText={emptyText(account, isChosen)}
      unchosen={!isChosen && (account ? 'No category chosen' : 'No account chosen')}
      status={
        ledger && (
          <>
            {ledger.opening !== null && <span>Opening {formatBalance(ledger.opening)}</span>}
            <span>Debit {formatFixedAmount(view.totals.debit ?? 0)}</span>
            <span>Credit {formatFixedAmount(view.totals.credit ?? 0)}</span>
            <span>Closing {formatBalance(ledger.closing)}</span>
            <span>
              {formatCount(view.lines.length)} of{' '}
              {counted(ledger.postings.length, byDay ? 'line' : 'posting')}
              {q && ' match Find'}
            </span>
          </>
        )
      }
      {...state}
      loading={isChosen && state.loading}
      error={accounts.error ?? state.error}
    />
  );
}

/**
 * The account is asked for first: with nothing chosen the text speaks of the account, and only
 * with an account but no category does it speak of the category.
 */
function emptyText(account: string, isChosen: boolean): string {
  if (!account) return 'Type the account above to see its ledger.';
  return isChosen ? 'No postings for this account in the period.' : 'Choose the category above.';
}

/**
 * `opens` is set in the middle of a sentence after "Enter on", so it must be a phrase with its own
 * verb, such as "a posting opens its bill or voucher".
 */
function Help({ text, opens }: { text: string; opens: string }) {
  return (
    <>
      <p>{text}</p>
      <p>
        Type the account and press Enter; F2 lists every account. Find narrows the postings shown; the
        balances stay those of the full ledger. Enter on {opens}; Back returns to the same line. F10 prints
        the postings shown.
      </p>
    </>
  );
}
