/*
 * Merges one account into another after showing what would move. The two ids live in the address:
 * a choice patches the search, the ids are matched with the loaded accounts, and a pair found
 * there has its preview read. That preview feeds the table, the status line and the question, and
 * only with it can the merge be confirmed. After a merge the removed id is cleared and the kept
 * one stays, ready for another duplicate.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { mergeAccounts, previewAccountMerge } from '@zarvo/native-contract/books/accounts/account-merge';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { useMemo, useRef, useState } from 'react';
import { Lookup } from '~/kit/choose/lookup';
import { ConfirmAction } from '~/kit/document/confirm-action';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Field } from '~/kit/fields/field';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { useKeysAhead } from '~/kit/keyboard/keys-ahead';
import { KeyLegend } from '~/kit/legend/key-legend';
import { useSearchPatch } from '~/kit/report/report-search';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { errorMessage } from '~/runtime/books/api-error';
import { booksChange, booksQuery } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { type AccountOption, accountLookupColumns, accountLookupOptions } from '../account-lookup';
import { accountsQuery } from '../account-queries';
import { MergePreview } from './merge-preview';
import { mergeDetail } from './model';
import { parseTransferSearch, AppAccountsTransferRoute as Route } from './route';
import styles from './screen.module.css';

const TITLE = 'A/c Transfer';
const PANEL_WIDTH = 620;
/**
 * One shared empty list, so that the options aren't built again at each render while the accounts
 * load.
 */
const NO_ACCOUNTS: Account[] = [];

export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseTransferSearch);
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { data: accounts = NO_ACCOUNTS, isPending: loading, error } = useQuery(accountsQuery);
  useKeysAhead(!loading);
  const merge = useMutation(booksChange(mergeAccounts));
  // The message of the last merge; it stays until another account is chosen.
  const [done, setDone] = useState('');
  const fields = useRef<HTMLFormElement>(null);

  const options = useMemo(() => accountLookupOptions(accounts), [accounts]);
  // Undefined while the accounts load, and also for an id in the address that no account has; no
  // preview is asked for then.
  const removed = options.find(({ value }) => value === search.remove);
  const kept = options.find(({ value }) => value === search.keep);
  // The account to remove isn't offered as the one to keep. The other direction is covered by the
  // first lookup, which clears `keep` when the same account is chosen there.
  const keepOptions = useMemo(
    () => options.filter(({ value }) => value !== search.remove),
    [options, search.remove],
  );
  /** The account that was merged away: there is nothing left to preview of it. */
  const merged = merge.isError ? undefined : merge.variables?.body.remove;
  // A mutation keeps its variables after it ends, so `merged` holds back the preview of the
  // removed account until the address lets go of it. After a failed merge `merged` is undefined
  // and the pair can be previewed again. Without a retry, a refusal from the books is shown at
  // once.
  const preview = useQuery({
    ...booksQuery(previewAccountMerge, { query: { remove: search.remove, keep: search.keep } }),
    enabled: removed !== undefined && kept !== undefined && search.remove !== merged,
    retry: false,
  });
  // Set only when both accounts are in the list and their preview has come; the button, the table
  // and the status line depend on it.
  const found = removed && kept && preview.data?.data;
  /** The question keeps its names while it closes, when one of the accounts is gone already. */
  const [asked, setAsked] = useState(found);
  // Sets state while rendering, which must stop by itself: the next render finds both equal. An
  // undefined `found` is passed over, so `asked` keeps the last pair.
  if (found && found !== asked) setAsked(found);

  const choose = (choice: Partial<typeof search>) => {
    setDone('');
    void patch(choice);
  };
  // Works from the previewed pair, so the ids sent belong to the names in the question.
  const confirm = async () => {
    if (!found) return;
    const { remove, keep } = found;
    // A refusal throws here, so neither the message nor the address changes: the pair stays chosen
    // for another try.
    await merge.mutateAsync({ body: { remove: remove.id, keep: keep.id } });
    setDone(`${remove.name} merged into ${keep.name}.`);
    // Patches the address directly, since `choose` would wipe the message just set.
    await patch({ remove: '', keep: keep.id });
  };

  // The first condition that holds gives the text, so the sequence matters. After a merge `remove`
  // is empty, and without `done` at the top the line would ask for an account instead of telling
  // the result.
  const status = () => {
    if (done) return done;
    if (readOnly) return 'Read-only copy: accounts are merged in the desktop app.';
    // Without an id to look up, the user is asked to choose even while the list loads.
    if (loading && search.remove) return 'Loading…';
    if (!removed) return 'Choose the account to remove.';
    if (!kept) return 'Choose the account to keep.';
    if (found) return `${keyText('save')} merges ${found.remove.name} into ${found.keep.name}`;
    // When the preview has failed the status stays empty, as the alert above it gives the reason.
    return preview.isPending ? 'Counting…' : '';
  };
  // A chosen id without its option shows “Loading…” only while the list is on its way; after that
  // an unknown id leaves the field blank.
  const labelOf = (id: string, chosen: AccountOption | undefined) =>
    chosen?.label ?? (id && loading ? 'Loading…' : '');
  // What both lookups share; a read-only copy disables the two together.
  const lookup = {
    columns: accountLookupColumns,
    panelWidth: PANEL_WIDTH,
    mustChoose: true,
    disabled: readOnly,
    loading,
  };
  // An error in reading the accounts comes first, as without them no pair can be found. The
  // preview's error counts only while both accounts are chosen and listed.
  const failure = error ?? (removed && kept ? preview.error : null);
  return (
    <div className={styles.screen}>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={<Help />}>
        {!readOnly && (
          <ConfirmAction
            job="save"
            label="Merge"
            question={`Merge ${asked?.remove.name} into ${asked?.keep.name}?`}
            detail={asked && mergeDetail(asked)}
            confirmLabel="Merge"
            busyLabel="Merging…"
            failure="The accounts weren't merged. Try again."
            enabled={found !== undefined}
            buttonClass={toolbarButtonClass('primary')}
            onConfirm={confirm}
            focusWhenDone={() => fields.current?.querySelector('input') ?? null}
          />
        )}
      </WorkbenchHeader>
      <form
        ref={fields}
        aria-label="Accounts to merge"
        className={styles.accounts}
        onKeyDown={handleFormKeyDown}
        onSubmit={event => event.preventDefault()}
      >
        <Field label="Remove">
          <Lookup
            {...lookup}
            aria-label="Account to remove"
            data-autofocus=""
            placeholder="The duplicate (F2 lists all)"
            options={options}
            value={search.remove}
            label={labelOf(search.remove, removed)}
            onSelect={({ value }) => choose({ remove: value, ...(value === search.keep && { keep: '' }) })}
          />
        </Field>
        <Field label="into">
          <Lookup
            {...lookup}
            aria-label="Account to keep"
            placeholder="The account kept"
            options={keepOptions}
            value={search.keep}
            label={labelOf(search.keep, kept)}
            onSelect={({ value }) => choose({ keep: value })}
          />
        </Field>
      </form>
      {failure && (
        <p role="alert" className={styles.error}>
          {errorMessage(failure)}
        </p>
      )}
      {found && !failure && <MergePreview preview={found} />}
      <div role="status" className={styles.status}>
        {status()}
      </div>
      <KeyLegend keys={['next', 'list', 'move', ['save', 'Merge'], 'back']} />
    </div>
  );
}

/**
 * The rule about types is only told here. The screen doesn't compare the types itself: a pair that
 * may not merge shows up as the refusal of its preview.
 */
function Help() {
  return (
    <>
      <p>
        Merges an account entered twice (the same party spelt two ways) into the one kept. Every posting,
        bill, voucher, cheque, stock entry, address, subaccount and bill-book or GST setup line of the removed
        account moves to the kept one; its addresses become further addresses of the kept account unless the
        kept one already has the same address; the two opening balances add up, and the removed account is
        deleted. Ledgers and the trial balance keep their figures.
      </p>
      <p>
        Two parties merge whatever their types; any other account merges only into an account of its own type.
        Choose the account to remove, then the account to keep (type a few letters, F2 lists all), check what
        moves, and merge them ({keyText('save')}). A merge cannot be undone.
      </p>
    </>
  );
}
