/*
 * Loads an account and its types, then lets the user edit a copy and save it. The form holds two
 * accounts: the one it was opened with, which stays as it was, and the one being typed into, which
 * each field changes through applyAccountPatch. Saving reads the account once more and has
 * withAccountChanges put the user's changes on top of it, so that work saved by others in the
 * meantime can survive.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Link, useNavigate } from '@tanstack/react-router';
import { type Account, getAccount, updateAccount } from '@zarvo/native-contract/books/accounts/accounts';
import { isRegistered } from '@zarvo/values/gstin';
import { useState } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { buttonClass } from '~/kit/fields/button';
import { EntryForm } from '~/kit/form/entry-form';
import { KeyLegend } from '~/kit/legend/key-legend';
import { ErrorState, LoadingState } from '~/kit/screen/view-states';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { toast } from '~/kit/toast/toast';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { keyTexts } from '~/runtime/keyboard/key-text';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { phoneDoubt } from '../account-addresses';
import { accountQuery, accountTypesQuery } from '../account-queries';
import { accountName } from '../account-rules';
import { AccountFormFields } from './account-fields';
import { applyAccountPatch, withAccountChanges } from './account-patch';
import { AppAccountsAccountIdEditRoute as Route } from './route';

/**
 * The form waits for isFetched, which is also true after the types failed to load, so that such a
 * failure doesn't lock the account. An error replaces the form only while there is no account:
 * when a later refetch fails, the form and what is typed in it stay. The form's key is the
 * account's id, so another account starts with fresh state.
 */
export function Screen() {
  const { accountId } = Route.useParams();
  const { data: account, error, refetch } = useQuery(accountQuery(accountId));
  /** The types of accounts tell which fields there are. */
  const { isFetched } = useQuery(accountTypesQuery);
  const title = `Edit ${account ? accountName(account) : 'account'}`;
  return (
    <>
      <PageTitle title={title} />
      <WorkbenchHeader
        title={title}
        help={`Saved account details stay available when its type changes. ${keyTexts('save')
          .slice(0, 2)
          .join(' or ')} validates and saves your changes.`}
      >
        <Link to="/accounts/$accountId" params={{ accountId }} className={toolbarButtonClass()}>
          Account details
        </Link>
      </WorkbenchHeader>
      {account && isFetched ? (
        <EditForm key={account.id} loaded={account} />
      ) : error && !account ? (
        <ErrorState message={errorMessage(error)} retryLabel="Retry" onRetry={() => void refetch()} />
      ) : (
        <LoadingState label="Loading account" />
      )}
    </>
  );
}

function EditForm({ loaded }: { loaded: Account }) {
  const navigate = useNavigate();
  const queries = useQueryClient();
  const readOnly = isReadOnlyRuntime(useRuntime());
  // Kept from the first render although the query may hand down a newer account later. It is the
  // base that tells the user's changes from those of others, so it must not follow refetches.
  const [opened] = useState(loaded);
  const { opening_balance: proposed } = Route.useSearch();
  // A proposal carries its side in its sign: -250 becomes 250 in credit, 250 becomes 250 in debit,
  // and 0 counts as debit. It goes into the typed account but not into the opened one, so it
  // differs from the base just as a typed amount would.
  const [account, setAccount] = useState<Account>(() =>
    proposed === undefined
      ? loaded
      : {
          ...loaded,
          opening_balance: Math.abs(proposed),
          opening_balance_type: proposed < 0 ? 'credit' : 'debit',
        },
  );
  const { id } = account;
  const page = { to: '/accounts/$accountId', params: { accountId: id } } as const;

  // The order matters: the newest account is read before the changes are laid on it, and the
  // account query runs before the toast and before the way back to the details. If a step throws,
  // the ones after it are skipped and no success is reported. Leaving is returned as a function
  // and is up to EntryForm.
  const save = async (withOwnChanges: WithOwnChanges) => {
    const newest = await callBooks(getAccount, { parameters: { id } });
    const body = withAccountChanges(newest, account, opened, withOwnChanges);
    await callBooks(updateAccount, { parameters: { id }, body });
    await queries.fetchQuery(accountQuery(id));
    toast.success('Account saved');
    return () => navigate(page);
  };
  return (
    <>
      <EntryForm
        onSave={save}
        values={account}
        readOnly={readOnly}
        saveLabel="Save account"
        actions={
          <Link {...page} className={buttonClass()}>
            Cancel
          </Link>
        }
      >
        <AccountFormFields
          account={account}
          accountId={id}
          onChange={patch => setAccount(before => applyAccountPatch(before, patch))}
          phoneDoubt={phoneDoubt(opened, account.phone)}
          registered={account.addresses.some(({ gstin }) => isRegistered(gstin))}
        />
      </EntryForm>
      <KeyLegend keys={['save', 'next', 'edit', 'stopEdit', 'list', 'move', 'back']} />
    </>
  );
}
