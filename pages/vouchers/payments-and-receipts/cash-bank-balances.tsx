/*
 * Shows the balances of the cash and bank accounts that vouchers use, and below them what is still
 * pending of issued cheques. The voucher types and the accounts are fetched separately and joined
 * by balanceGroups, so the table waits for both. The cheques have a query of their own and appear
 * even while the table is loading or has failed.
 */
import { useQuery } from '@tanstack/react-query';
import { Link } from '@tanstack/react-router';
import { sumPaise } from '@zarvo/bill-model/voucher';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { formatMoney } from '@zarvo/values/format';
import { Fragment, useMemo } from 'react';
import { classNames } from '~/kit/theme/class-names';
import { accountLookupOptions } from '~/masters/account-lookup';
import { accountsQuery } from '~/masters/account-queries';
import { formatAccountBalance } from '~/masters/account-rules';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery } from '~/runtime/books/call-books';
import { voucherTypesQuery } from '../voucher-types-query';
import { type BalanceGroup, balanceGroups } from './balances';
import styles from './cash-bank-balances.module.css';

const pendingChequesQuery = booksQuery(listIssuedCheques, { query: { status: 'pending' } });

export function CashBankBalances() {
  const books = useQuery(voucherTypesQuery);
  const accounts = useQuery(accountsQuery);
  // Empty lists stand in until both queries have answered. The groups are then empty too, but the
  // table isn't shown before that.
  const groups = useMemo(
    () => balanceGroups(books.data ?? [], accountLookupOptions(accounts.data ?? [])),
    [books.data, accounts.data],
  );
  // An error comes before data: if a later fetch fails, its message replaces the table instead of
  // leaving old balances there.
  const error = books.error ?? accounts.error;
  return (
    <section aria-label="Cash and bank balances" className={styles.panel}>
      {error ? (
        <p role="alert">{errorMessage(error)}</p>
      ) : books.data && accounts.data ? (
        <BalanceTable groups={groups} />
      ) : (
        <p>Loading…</p>
      )}
      <PendingCheques />
    </section>
  );
}

/**
 * A group gets a total row only from two accounts on, as with one it would repeat the line above.
 */
function BalanceTable({ groups }: { groups: readonly BalanceGroup[] }) {
  return (
    <table aria-label="Cash and bank balances">
      <thead>
        <tr>
          <th scope="col">Cash and bank</th>
          <th scope="col">Balance</th>
        </tr>
      </thead>
      <tbody>
        {groups.map(({ title, book, accounts, total }) => (
          <Fragment key={title}>
            {accounts.map(({ value, label, balance }) => (
              <tr key={value}>
                <td>
                  <Link to={book} search={{ account: value }}>
                    {label}
                  </Link>
                </td>
                <td className={classNames(balance === 0 && styles.muted)}>{formatAccountBalance(balance)}</td>
              </tr>
            ))}
            {accounts.length > 1 && (
              <tr className={styles.total}>
                <td>{title} total</td>
                <td>{formatAccountBalance(total)}</td>
              </tr>
            )}
          </Fragment>
        ))}
      </tbody>
    </table>
  );
}

/**
 * What the bank hasn't paid yet of issued cheques: its balance will still fall by that, unless somebody has entered the
 * payment already.
 */
function PendingCheques() {
  const { data, error } = useQuery(pendingChequesQuery);
  const cheques = data?.data.filter(({ payment }) => !payment) ?? [];
  // sumPaise adds up one side of voucher rows, so each cheque is passed as a debit. Cheques of
  // 100.50 and 200 make 30050 paise, which is divided by 100 for display.
  const total = sumPaise(
    cheques.map(({ amount }) => ({ debit: amount, credit: 0 })),
    'debit',
  );
  // 'None' stands for a list that has come and has nothing pending; until then the line shows '…'.
  const told = cheques.length ? `${cheques.length} · ${formatMoney(total / 100)}` : 'None';
  return (
    <p className={styles.cheques}>
      <Link to="/transactions/accounting/issued-cheques" search={{ view: 'pending' }}>
        Issued cheques pending
      </Link>{' '}
      <span>{error ? errorMessage(error) : data ? told : '…'}</span>
    </p>
  );
}
