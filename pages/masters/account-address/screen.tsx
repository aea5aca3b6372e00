/*
 * Adds an address to an account or edits one of them, on the same page for both. `Screen` loads
 * the account, looks the address up in it and shows the form once both are settled. `AddressForm`
 * keeps the address as it was opened and as it is now, and gives the fields what to show. On
 * saving, it reads the stored address again, lays the user's own changes over it, writes it, and
 * renews the cached account before it tells of success.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Link, useNavigate, useParams } from '@tanstack/react-router';
import {
  type AccountAddress,
  type AddressFields,
  createAccountAddress,
  createAddressRecord,
  updateAccountAddress,
  updateAddressRecord,
} from '@zarvo/native-contract/books/accounts/account-addresses';
import { type Account, getAccount } from '@zarvo/native-contract/books/accounts/accounts';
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
import { useCompanyInfo } from '~/runtime/company/company-info';
import { keyTexts } from '~/runtime/keyboard/key-text';
import { PageTitle } from '~/runtime/page-title';
import { activeSession } from '~/runtime/session/active-session';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { blankAddress, gstinWithStateCode, withUsualState } from '../account-addresses';
import { accountQuery, accountTypesQuery } from '../account-queries';
import { accountName } from '../account-rules';
import { AccountAddressFields } from './address-fields';
import styles from './screen.module.css';

/** Adds an address to an account, or edits the one that the page's address names. */
export function Screen() {
  // `strict: false` lets one component serve both routes. The route for a new address has no
  // `addressId`, and that alone tells adding from editing here.
  const { accountId = '', addressId } = useParams({ strict: false });
  const title = addressId ? 'Edit address' : 'Add address';
  const { data: account, error, refetch } = useQuery(accountQuery(accountId));
  // The addresses come with their account, so there is no request for a single one. Without an
  // `addressId` nothing matches and this stays undefined.
  const address = account?.addresses.find(({ id }) => id === addressId);
  const [first, second, third] = keyTexts('save');
  const linkToAccount = { to: '/accounts/$accountId', params: { accountId } } as const;
  // Exactly one of the four states below shows: loading, failed, address not found, or the form.
  // An error counts only while there is no account, so a failed reload doesn't take away a form
  // that is being filled in. The key mounts the form anew for another address, since its state is
  // set only at the first render.
  return (
    <>
      <PageTitle title={title} />
      <WorkbenchHeader
        title={title}
        help={
          <>
            <p>
              Enter or Tab moves to the next field. {first}, {second} or {third} saves from anywhere in this
              form.
            </p>
            <Link {...linkToAccount}>View account</Link>
          </>
        }
      >
        <Link {...linkToAccount} className={toolbarButtonClass()}>
          Account
        </Link>
      </WorkbenchHeader>
      {!account && !error && <LoadingState label={addressId ? 'Loading address' : 'Loading account'} />}
      {!account && error && (
        <ErrorState message={errorMessage(error)} retryLabel="Retry" onRetry={() => void refetch()} />
      )}
      {account && addressId && !address && (
        <p role="alert" className={styles.missing}>
          This address was not found in the account. Open Account to choose another address.
        </p>
      )}
      {account && (address || !addressId) && (
        <AddressForm key={addressId} account={account} address={address} />
      )}
    </>
  );
}

function AddressForm({ account, address }: { account: Account; address: AccountAddress | undefined }) {
  const navigate = useNavigate();
  const queries = useQueryClient();
  const readOnly = isReadOnlyRuntime(useRuntime());
  // Read-only pages don't ask for the types, so the wait below must leave them out or it might not
  // end. `isFetched` is also true after a failure: the form then opens with an empty type name,
  // which shows both the GSTIN and the Aadhaar row.
  const { data: types = [], isFetched } = useQuery({ ...accountTypesQuery, enabled: !readOnly });
  // Blank values come first, so a field that the saved address lacks is an empty text. State holds
  // this copy still when the account is loaded again, and `save` needs it to tell the user's
  // changes from those made elsewhere.
  const [opened] = useState<AddressFields>({ ...blankAddress, ...address });
  // The form starts with the GSTIN in capitals and its state filled in, while `opened` keeps what
  // was saved. A saved "37abcde1234f1z5" without a state code starts with the code 37.
  const [fields, setFields] = useState<AddressFields>({
    ...opened,
    ...gstinWithStateCode(opened.gstin, opened.state_code),
  });
  const ownState = useCompanyInfo().data?.map.get('state_code');
  /** Once the state was typed, the usual one must not come back into a field that is being emptied. */
  const [stateTyped, setStateTyped] = useState(false);
  // Only a new address gets the usual state, and only until a state code comes in. It is worked
  // out at each render, so it also appears when the company's data arrives after the form. With
  // the shop's code 37 and both state fields empty, the field shows 37 while `fields` still holds
  // an empty text.
  const shown = address || stateTyped ? fields : withUsualState(fields, ownState);
  const page = { to: '/accounts/$accountId', params: { accountId: account.id } } as const;

  const save = async (withOwnChanges: WithOwnChanges) => {
    // The account is read afresh just before writing, because the address may have changed since
    // the form was opened. A new address has nothing to read.
    const newest = address && (await callBooks(getAccount, { parameters: { id: account.id } })).addresses;
    // If the address is no longer in the account, or is new, the opened values serve as the basis.
    const saved = newest?.find(({ id }) => id === address?.id) ?? opened;
    // `shown` is saved and not `fields`, or the usual state that the user saw would be missing.
    // The three arguments are what is stored now, what the form shows and what it began with.
    await saveAddress(address?.id, { ...withOwnChanges(saved, shown, opened), account: account.id });
    // A failure here or above ends the function before the toast, so success isn't told until the
    // account has been fetched as well.
    await queries.fetchQuery(accountQuery(account.id));
    toast.success(address ? 'Address updated' : 'Address added');
    // The way back is returned as a function for the form to run, so the page doesn't change
    // inside `save` itself.
    return () => navigate(page);
  };
  // The account's type tells which fields there are. The form waits for it, so that none goes while it is typed into.
  if (!readOnly && !isFetched) return <LoadingState label="Loading account" />;
  return (
    <>
      <div className={styles.account}>
        <span>Account</span>
        <Link {...page}>{accountName(account)}</Link>
        {/* The account's own phone is shown: whoever types another one below means two. */}
        {account.phone && <span>Phone {account.phone}</span>}
        <Link to="/reports/financial-reports/ledger" search={{ account: account.id }}>
          Ledger
        </Link>
      </div>
      <EntryForm
        label={address ? 'Edit account address' : 'Add account address'}
        onSave={save}
        values={fields}
        readOnly={readOnly}
        saveLabel={address ? 'Save address' : 'Add address'}
        actions={
          <>
            <Link {...page} className={buttonClass()}>
              Cancel
            </Link>
            {readOnly && <span>Address changes are available in the desktop app.</span>}
          </>
        }
      >
        <AccountAddressFields
          address={shown}
          onChange={change => {
            // An emptied code is '' and counts as typed, too, since only undefined means that the
            // patch has none. Each change of the GSTIN brings a state code along, so it ends the
            // usual state as well.
            if (change.state_code !== undefined) setStateTyped(true);
            // Merging into `before` keeps both of two patches that come before the next render.
            setFields(before => ({ ...before, ...change }));
          }}
          typeName={types.find(({ id }) => id === account.account_type)?.name ?? ''}
        />
      </EntryForm>
      <KeyLegend keys={['save', 'next', 'edit', 'stopEdit', 'move', 'back']} />
    </>
  );
}

/** Saves an address. A page without an opened year of its own has the plain records to write to. */
function saveAddress(id: string | undefined, body: AddressFields & { account: string }): Promise<unknown> {
  const session = activeSession() !== null;
  // Without an id a new address is created. Otherwise the id goes as a parameter, and the body
  // names only the account.
  if (!id) return callBooks(session ? createAccountAddress : createAddressRecord, { body });
  return callBooks(session ? updateAccountAddress : updateAddressRecord, { parameters: { id }, body });
}
