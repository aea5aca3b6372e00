/*
 * Shows the form for one new account and saves it. `typed` holds what was started with or entered,
 * while the `account` and `address` that are shown and sent are worked out from it at each render,
 * with the usual type, opening side and state filled in. Changes go back into `typed` through the
 * model's functions. Saving posts the worked-out values and then leads to the bill that asked for
 * the account or, without one, to the account's own page.
 */
import { useQuery } from '@tanstack/react-query';
import { Link, useRouter } from '@tanstack/react-router';
import { type AccountFields, createAccount } from '@zarvo/native-contract/books/accounts/accounts';
import { isRegistered } from '@zarvo/values/gstin';
import { usualOpeningSide } from '@zarvo/values/opening-side';
import { useState } from 'react';
import { useFirstStepState } from '~/frame/first-steps';
import { useOpenAdded } from '~/frame/open-added';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Button, buttonClass } from '~/kit/fields/button';
import { Checkbox } from '~/kit/fields/checkbox';
import { ContextHelp } from '~/kit/fields/context-help';
import { EntryForm, FieldColumns } from '~/kit/form/entry-form';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { typeAheadOf, useKeysAhead } from '~/kit/keyboard/keys-ahead';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { loseNextRecord } from '~/kit/toast/tell-not-taken';
import { toast } from '~/kit/toast/toast';
import { callBooks } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { keyText, keyTexts } from '~/runtime/keyboard/key-text';
import { returnToEntry, useEntryReturn } from '~/runtime/navigation/entry-return';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { AccountAddressFields } from '../account-address/address-fields';
import { withUsualState } from '../account-addresses';
import { AccountFormFields } from '../account-entry/account-fields';
import { accountTypesQuery, showAddedAccount } from '../account-queries';
import { changeNewAccount, chooseType, startNewAccount } from './model';
import styles from './screen.module.css';

/** Adds an account: from the menu, as a first step, or for a bill, which then gets it as its party. */
export function Screen() {
  const router = useRouter();
  const readOnly = isReadOnlyRuntime(useRuntime());
  const entry = useEntryReturn();
  const firstStep = useFirstStepState() === 'account';
  const openAdded = useOpenAdded('account');
  const { data: company } = useCompanyInfo();
  const { data: types = [], isFetched } = useQuery(accountTypesQuery);
  // Keys typed before the account types have come are held for the form, which isn't drawn until
  // then. `isFetched` also turns true when the request fails, so the form still opens, with an
  // empty list of types.
  useKeysAhead(isFetched);

  // The bill's type wins, then Customer for the first step. From the menu it is empty, and no
  // usual type is preselected.
  const partyType = entry?.partyType ?? (firstStep ? 'Customer' : '');
  // The initializer runs on the first render only, so a later change of `entry` or `partyType`
  // doesn't touch what has been typed.
  const [typed, setTyped] = useState(() => startNewAccount(entry, partyType));
  /** Once the state was typed, the usual one must not come back into a field that is being emptied. */
  const [stateTyped, setStateTyped] = useState(false);
  // Until a side is picked by hand, the opening side follows the account type, also when the type
  // changes again.
  const [sideChosen, setSideChosen] = useState(false);
  const { withAddress } = typed;
  // Matched by name without regard to capitals or outer spaces: a type listed as " customer " is
  // found for Customer.
  const usualType = types.find(({ name }) => name.trim().toLowerCase() === partyType.toLowerCase());
  const typeName = (id: string) => types.find(type => type.id === id)?.name ?? '';
  // `||` rather than `??`, because an empty string also means that no type was chosen.
  const account_type = typed.account.account_type || (usualType?.id ?? '');
  const account = {
    ...typed.account,
    account_type,
    ...(!sideChosen && { opening_balance_type: usualOpeningSide(typeName(account_type)) }),
  };
  const ownState = company?.map.get('state_code');
  // Worked out anew at each render, so the state appears once the company has loaded, however late
  // that is.
  const address = stateTyped ? typed.address : withUsualState(typed.address, ownState);

  // A type goes through `chooseType`, which may also bring up or hide the address; other changes
  // go through `changeNewAccount`. The rest of a patch that carries a type isn't applied, so a
  // type is expected to come alone.
  const change = ({ account_type, ...patch }: Partial<AccountFields>) => {
    if (patch.opening_balance_type) setSideChosen(true);
    setTyped(before =>
      account_type === undefined
        ? changeNewAccount(before, patch)
        : chooseType(before, account_type, typeName(account_type)),
    );
  };
  const goBack = () => entry && returnToEntry(router, entry);
  // Without a bill there is no back job on this page. With one, the key works only outside the
  // fields.
  useScreenKeys({
    back: entry && { run: goBack, label: 'Back to bill', when: focusWhen.outsideFields },
  });

  const save = async () => {
    // Sends the worked-out values, not `typed`, or the usual type, side and state would be shown
    // but not saved. With the box cleared the list is empty, even though the address is still held
    // in `typed`.
    const body = { ...account, addresses: withAddress ? [address] : [] };
    const { data: id } = await callBooks(createAccount, { body });
    toast.success('Account added');
    await showAddedAccount(id);
    // Handed back as a function instead of being run here, which leaves it to the caller when to
    // move on, or whether to, if another screen was chosen during the save.
    return () => openAdded(entry, { account: id }, { href: `/accounts/${id}` });
  };

  return (
    <>
      <PageTitle title="Add account" />
      <WorkbenchHeader
        title="Add account"
        help={
          <p>
            Choose an account type to bring up its usual fields. Include an address for billing and GST
            details. Tab moves between fields; {keyTexts('save').slice(0, 2).join(' or ')} saves after
            validation.
            {entry &&
              ` Saved, the account goes back to the bill, chosen as its party; ${keyText('back')} away from the fields goes back without it.`}
          </p>
        }
      >
        {entry ? (
          <button type="button" className={toolbarButtonClass()} onClick={goBack} {...shortcutProps('back')}>
            Back to bill <KeyHint job="back" />
          </button>
        ) : (
          <Link to="/accounts" className={toolbarButtonClass()}>
            Accounts
          </Link>
        )}
      </WorkbenchHeader>
      {/* The form waits for the usual type: whoever types at once would save before it stands there. */}
      {isFetched && (
        <EntryForm
          onSave={() => typeAheadOf(save, loseNextRecord)}
          values={typed}
          readOnly={readOnly}
          saveLabel={entry ? 'Save and go back to bill' : 'Save account'}
          actions={
            entry ? (
              <Button onClick={goBack}>Cancel</Button>
            ) : (
              <Link to="/accounts" className={buttonClass()}>
                Cancel
              </Link>
            )
          }
        >
          <FieldColumns>
            <AccountFormFields
              account={account}
              onChange={change}
              registered={withAddress && isRegistered(address.gstin)}
            >
              <div className={styles.choice} data-enter-skip="">
                <Checkbox
                  label="Include address"
                  checked={withAddress}
                  onCheckedChange={checked => setTyped(before => ({ ...before, withAddress: checked }))}
                />
                <ContextHelp label="Help with Include address">
                  Add the billing address and tax registration used on invoices. Clearing this choice keeps
                  entered values here until you leave the page.
                </ContextHelp>
              </div>
            </AccountFormFields>
            {withAddress && (
              <AccountAddressFields
                beside
                address={address}
                onChange={part => {
                  // Tested against `undefined`, so emptying the field to "" counts as typing it
                  // too.
                  if (part.state_code !== undefined) setStateTyped(true);
                  // Merged into the stored address, not the shown one; otherwise editing the
                  // street would store the usual state as if it had been typed.
                  setTyped(before => ({ ...before, address: { ...before.address, ...part } }));
                }}
                typeName={typeName(account.account_type)}
              />
            )}
          </FieldColumns>
        </EntryForm>
      )}
      <KeyLegend keys={['save', 'next', 'edit', 'stopEdit', 'list', 'move', 'back']} />
    </>
  );
}
