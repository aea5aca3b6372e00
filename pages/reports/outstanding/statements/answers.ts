/*
 * Asks the engine for the statement of the given kind and turns its rows into report lines of one
 * common shape. A kind selects the endpoint, the query and the reader of its rows, which all end
 * in the same line maker. That maker derives the debit and credit columns from signed balances, so
 * the columns and the model needn't know which endpoint a line came from. Choices that are absent
 * from the query are applied later, to the lines already fetched.
 */
import { getBookDebits } from '@zarvo/native-contract/books/reports/outstanding/book-debits';
import { getCategoryOutstanding } from '@zarvo/native-contract/books/reports/outstanding/category-outstanding';
import { getCreditorsDebtors } from '@zarvo/native-contract/books/reports/outstanding/creditors-debtors';
import { getGroupOutstanding } from '@zarvo/native-contract/books/reports/outstanding/group-outstanding';
import type { OutstandingAccount } from '@zarvo/native-contract/books/reports/outstanding/outstanding-account';
import { getOutstandingDetail } from '@zarvo/native-contract/books/reports/outstanding/outstanding-detail';
import { getPartyOutstanding } from '@zarvo/native-contract/books/reports/outstanding/party-outstanding';
import { getRepresentativeOutstanding } from '@zarvo/native-contract/books/reports/outstanding/representative-outstanding';
import type { Figures } from '~/kit/figures/sum-figures';
import type { Period } from '~/kit/report/period';
import { type ShownQuery, shownQuery } from '~/kit/report/report-answer';
import type { ReportLine } from '~/kit/report/report-view';
import { booksQuery } from '~/runtime/books/call-books';
import { signedBalance } from '../../ledgers/ledger-answers';
import type { OutstandingSearch } from './route';
import type { OutstandingKind } from './variants';

// Makes lines from the engine's answers. Balances stand above zero in debit, and on their own side beside that.

export const GENERAL = '* General';

/**
 * These texts are what the model finds, filters and groups by. The optional ones depend on the
 * kind of statement, so readers must allow for their absence.
 */
interface AccountTexts {
  /** The type of the account, in small letters. */
  type: string;
  mobile?: string;
  accountGroup?: string;
  /** The label that the account is listed under; `area` is that within it. */
  group?: string;
  area?: string;
  /** The text by which the choice of groups finds the line. */
  select?: string;
  date?: string;
}

/**
 * Adding a choice here and to a query means that changing it asks the engine anew. Zero balances,
 * bounds and the search text are left out because the model applies them to the lines.
 */
type Asked = Pick<OutstandingSearch, 'group_by' | 'categories' | 'days' | 'balance' | 'basis'>;

/**
 * The query of a statement. It has only the choices that the engine must know: any other one is served by the answer
 * that is there.
 */
export function outstandingQuery(
  kind: OutstandingKind,
  { start, end }: Period,
  { group_by, categories, days, balance, basis }: Asked,
): ShownQuery<ReportLine[]> {
  const period = { start_date: start, end_date: end };
  // Asks for accounts with a zero balance too, so that the model can show or hide them without a
  // new query.
  const all = { ...period, kind: 'all', include_zero: 'true' } as const;
  // The same period, but without the zero accounts, for the statements by category, by detail and
  // of book debits.
  const moved = { ...all, include_zero: 'false' } as const;
  switch (kind) {
    case 'customer':
    case 'supplier':
      // The figures of this answer are divided by 100, unlike those of the other cases: debits of
      // 12550 become 125.5. The balances come as an amount with a credit flag, and are joined into
      // one signed number. An account without a city is listed under the general group, yet its
      // select text stays as it came.
      return shownQuery(
        booksQuery(getPartyOutstanding, { query: { ...period, party: kind, include_zero: 'true' } }),
        ({ data }) =>
          data.map(row =>
            accountLine(
              row.account_id,
              row.account_name,
              { ...named(row), group: row.city || GENERAL, select: row.city },
              {
                opening: signedBalance(row.opening_balance / 100, row.opening_balance_is_credit),
                closing: signedBalance(row.closing_balance / 100, row.closing_balance_is_credit),
                debit: row.total_debits / 100,
                credit: row.total_credits / 100,
              },
            ),
          ),
      );
    case 'creditors':
      // A statement as on a day: only the end of the period is sent. The two sides become one
      // signed balance, so a debit of 0 with a credit of 500 gives -500.
      return shownQuery(
        booksQuery(getCreditorsDebtors, { query: { as_on_date: end, type: 'B', include_zero: 'true' } }),
        ({ data }) =>
          data.map(row =>
            accountLine(
              row.account_id,
              row.account_name,
              { ...named(row), accountGroup: row.account_group },
              { closing: row.debit_balance - row.credit_balance },
            ),
          ),
      );
    case 'representative':
      return shownQuery(booksQuery(getRepresentativeOutstanding, { query: all }), ({ data }) =>
        data.rows.map(row => {
          // The group name is kept as sent for the choice of groups, while the heading that
          // extendedLine makes from it falls back to the general one when it is empty.
          const { group_name: select, area, debits: debit, credits: credit } = row;
          return extendedLine(row, { select, area: area || '* GENERAL' }, { debit, credit });
        }),
      );
    case 'category':
      // The chosen category ids travel as one text joined by commas, so 3 and 7 are sent as "3,7".
      return shownQuery(
        booksQuery(getCategoryOutstanding, { query: { ...moved, group_by, category: categories.join() } }),
        ({ data }) =>
          data.rows.map(row =>
            extendedLine(row, { select: row.group_name }, { debit: row.debits, credit: row.credits }),
          ),
      );
    case 'detail':
      return shownQuery(booksQuery(getOutstandingDetail, { query: { ...moved, group_by } }), ({ data }) =>
        data.rows.map(row => {
          const { sales, other_debits, cash, bank, sales_returns: returns, other_credits } = row;
          // The names must be the keys of the figure columns, which is why sales_returns becomes
          // returns here.
          const figures = { sales, other_debits, cash, bank, returns, other_credits };
          return extendedLine(row, { select: row.group_name }, figures);
        }),
      );
    case 'group':
      // No figures of its own are needed: extendedLine adds the opening and closing balances, and
      // this statement shows just the closing one.
      return shownQuery(booksQuery(getGroupOutstanding, { query: all }), ({ data }) =>
        data.rows.map(row => extendedLine(row, { select: row.group_name }, {})),
      );
    case 'book-debits':
      // The engine knows two sides here, so any balance other than credit is asked as debit. The
      // days go along because the split into below and above is made in the answer.
      return shownQuery(
        booksQuery(getBookDebits, {
          query: {
            ...moved,
            days: String(days),
            balance: balance === 'credit' ? 'credit' : 'debit',
            group_by: basis === 'group' ? 'account-group' : 'type',
            view: 'detail',
          },
        }),
        ({ data }) =>
          data.rows.map(row => {
            // An empty or unreadable date parses to NaN, which becomes 0 and so ranks below any
            // posting after 1970. The text keeps the date as it came, for display.
            const { last_date, below, above } = row;
            // The date is a figure, too, for the sort: whoever hasn't moved all year, and so owes for longest, stands
            // before the others.
            const figures = { date: Date.parse(last_date) || 0, below, above };
            return extendedLine(row, { date: last_date }, figures);
          }),
      );
  }
}

/** Two parties may have one trade name, in one town too: the line has the name that tells their ledgers apart. */
function extendedLine(row: OutstandingAccount, texts: Partial<AccountTexts>, figures: Figures): ReportLine {
  // The order of the spreads below is the rule: a caller's texts override the defaults, whereas
  // the row's own opening and closing balances override a caller's figures.
  const { opening, closing } = row;
  return accountLine(
    row.account_id,
    row.account_name,
    {
      type: row.account_type.toLowerCase(),
      mobile: row.phone,
      accountGroup: row.account_group,
      group: row.group_name || GENERAL,
      ...texts,
    },
    { ...figures, opening, closing },
  );
}

/**
 * The type is put in small letters here as in extendedLine, so the party checks of the model meet
 * one form whichever endpoint answered.
 */
function named({ mobile, account_type }: { mobile: string; account_type: string }): AccountTexts {
  return { mobile, type: account_type.toLowerCase() };
}

/**
 * Splits each signed balance into two columns that are never below zero. A closing of -250 gives
 * closing_dr 0 and closing_cr 250, and a missing balance counts as 0 on both sides. The signed
 * figures stay beside them if given, because the filters test the sign of closing.
 */
function accountLine(id: string, name: string, texts: AccountTexts, figures: Figures): ReportLine {
  const { opening = 0, closing = 0 } = figures;
  return {
    kind: 'line',
    id,
    item: '',
    name,
    text: { ...texts, name },
    figures: {
      ...figures,
      opening_dr: Math.max(0, opening),
      opening_cr: Math.max(0, -opening),
      closing_dr: Math.max(0, closing),
      closing_cr: Math.max(0, -closing),
    },
  };
}
