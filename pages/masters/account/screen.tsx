import { useQuery } from '@tanstack/react-query';
import { Link, type LinkProps, useRouter } from '@tanstack/react-router';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { formatMoney } from '@zarvo/values/format';
import type { ReactNode } from 'react';
import { usePageLetters } from '~/frame/window-keys';
import { DocField, DocFields, DocSection } from '~/kit/document/doc-section';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { ButtonKey, letterShortcutProps } from '~/kit/keyboard/key-hint';
import { useKeysAhead } from '~/kit/keyboard/keys-ahead';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { useJustAdded } from '~/kit/keyboard/typed-on';
import { KeyLegend } from '~/kit/legend/key-legend';
import { ErrorState, LoadingState } from '~/kit/screen/view-states';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { errorMessage } from '~/runtime/books/api-error';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { accountQuery, accountTypesQuery } from '../account-queries';
import { accountBalanceText, accountName, statementLabels } from '../account-rules';
import { AccountAddresses } from './account-addresses';
import { AppAccountsAccountIdIndexRoute as Route } from './route';
import styles from './screen.module.css';

interface PageLink {
  letter: string;
  text: string;
  /** The action's name in the legend. */
  short: string;
  to: Pick<LinkProps, 'to' | 'params' | 'search'>;
  changes?: boolean;
}

function pageLinks(
  account: string,
): Record<'edit' | 'ledger' | 'statement' | 'receipt' | 'payment', PageLink> {
  const voucher = (type: string) =>
    ({ to: '/transactions/accounting/new', search: { type, account } }) as const;
  return {
    edit: {
      letter: 'E',
      text: 'Edit account',
      short: 'Edit',
      to: { to: '/accounts/$accountId/edit', params: { accountId: account } },
      changes: true,
    },
    ledger: {
      letter: 'L',
      text: 'Open ledger',
      short: 'Ledger',
      to: { to: '/reports/financial-reports/ledger', search: { account } },
    },
    statement: {
      letter: 'S',
      text: 'Statement',
      short: 'Statement',
      to: { to: '/reports/special-reports/account-summary', search: { account } },
    },
    receipt: { letter: 'R', text: 'Add receipt', short: 'Receipt', to: voucher('receipt'), changes: true },
    payment: { letter: 'P', text: 'Add payment', short: 'Payment', to: voucher('payment'), changes: true },
  };
}

export function Screen() {
  const { accountId } = Route.useParams();
  const router = useRouter();
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { data: account, error, refetch } = useQuery(accountQuery(accountId));
  useKeysAhead(account !== undefined || error !== null);
  useJustAdded();
  useScreenKeys({
    new: readOnly
      ? undefined
      : { run: () => void router.navigate({ to: '/accounts/add' }), label: 'New account' },
  });
  const links = pageLinks(accountId);
  const open = account ? Object.values(links).filter(({ changes }) => !(changes && readOnly)) : [];
  usePageLetters(letter => {
    const link = open.find(one => one.letter === letter);
    if (link) void router.navigate(link.to);
    return link !== undefined;
  });

  const show = (link: PageLink) => open.includes(link) && <LetterLink link={link} />;
  return (
    <>
      <PageTitle title={account?.display_name || 'Account details'} />
      <WorkbenchHeader
        title={account ? accountName(account) : 'Account details'}
        help={
          <>
            <p>
              The opening balance and posted debit and credit movements determine the current balance. Open
              the ledger to inspect individual entries and their source documents.
            </p>
            <Link {...links.statement.to}>Account statement</Link>
          </>
        }
      >
        <Link to="/accounts" search={{ at: accountId }} className={toolbarButtonClass()}>
          Accounts
        </Link>
        {show(links.edit)}
      </WorkbenchHeader>
      {!account &&
        (error ? (
          <ErrorState message={errorMessage(error)} retryLabel="Retry" onRetry={() => void refetch()} />
        ) : (
          <LoadingState label="Loading account" />
        ))}
      {account && (
        <div className={styles.page}>
          <div className={styles.balance}>
            <span>Current balance</span>
            <strong>{accountBalanceText(account)}</strong>
            {show(links.ledger)}
            {show(links.statement)}
            {show(links.receipt)}
            {show(links.payment)}
            <Link to="/transactions/accounting/vouchers" className={toolbarButtonClass()}>
              Vouchers
            </Link>
          </div>
          <Particulars account={account} />
          <AccountAddresses account={account} readOnly={readOnly} />
        </div>
      )}
      <KeyLegend keys={[...open.map(({ letter, short }) => ({ letter, label: short })), 'back']} />
    </>
  );
}

function LetterLink({ link }: { link: PageLink }): ReactNode {
  return (
    <Link {...link.to} className={toolbarButtonClass()} {...letterShortcutProps(link.letter)}>
      {link.text} <ButtonKey>{link.letter}</ButtonKey>
    </Link>
  );
}

function Particulars({ account }: { account: Account }) {
  const { data: types } = useQuery(accountTypesQuery);
  const type = types?.find(({ id }) => id === account.account_type)?.name;
  const side = account.opening_balance_type === 'debit' ? 'Dr' : 'Cr';
  return (
    <DocSection label="Particulars">
      <DocFields label="Particulars">
        <DocField label="Account type">{type ?? (types ? account.account_type : '…')}</DocField>
        <DocField label="Legal name">{account.legal_name}</DocField>
        <DocField label="Business name">{account.trade_name}</DocField>
        <DocField label="Phone">{account.phone}</DocField>
        <DocField label="Email">{account.email}</DocField>
        <DocField label="City / town">{account.city}</DocField>
        <DocField label="Area">{account.area}</DocField>
        <DocField label="Opening balance">
          {formatMoney(account.opening_balance)} {side}
        </DocField>
        <DocField label="Total debit">{formatMoney(account.total_debit)}</DocField>
        <DocField label="Total credit">{formatMoney(account.total_credit)}</DocField>
        <DocField label="Account group">{account.account_group}</DocField>
        <DocField label="Statement">
          {statementLabels[account.financial_statement] ?? account.financial_statement}
        </DocField>
        <DocField label="Representative">{account.representative}</DocField>
        <DocField label="Short name">{account.alias}</DocField>
        <DocField label="Title">{account.salutation}</DocField>
        <DocField label="PAN">{account.pan}</DocField>
      </DocFields>
    </DocSection>
  );
}
