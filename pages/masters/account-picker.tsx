/*
 * Supplies the accounts that a report can be about and the field that chooses one of them. The
 * hook reads the accounts, and the types too when type names are given, and narrows the options to
 * those types. The picker is handed these options by its caller and reports a choice through
 * `onSelect`; it keeps no choice of its own.
 */
import { useQuery } from '@tanstack/react-query';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { useMemo } from 'react';
import { Lookup } from '~/kit/choose/lookup';
import { Field } from '~/kit/fields/field';
import { usePaperWaits } from '~/kit/report/paper-waits';
import { type AccountOption, accountLookupColumns, accountLookupOptions } from './account-lookup';
import { accountsQuery, accountTypesQuery } from './account-queries';
import { useFreshLookups } from './fresh-lookups';

/**
 * One shared empty list, so that the memo over `list` doesn't run again at each render before the
 * accounts arrive.
 */
const NO_ACCOUNTS: readonly Account[] = [];
const LOOKED_UP = [accountsQuery.queryKey];

interface AccountOptions {
  options: readonly AccountOption[];
  /**
   * The whole list as read, not narrowed to the types asked for as `options` is.
   */
  accounts: readonly Account[];
  loading: boolean;
  error: Error | null;
}

/**
 * The accounts that a report is about, by name; of the given types alone where it names any. For an empty list of
 * types nothing is asked. With `inTypeOrder` the accounts of the first type stand before the others, as banks do.
 */
export function useAccountOptions(typeNames?: readonly string[], inTypeOrder = false): AccountOptions {
  // Without `typeNames` the length is undefined, which isn't 0, so the accounts are asked for;
  // only an empty list turns both queries off.
  const isAsked = typeNames?.length !== 0;
  const accounts = useQuery({ ...accountsQuery, enabled: isAsked });
  const types = useQuery({ ...accountTypesQuery, enabled: isAsked && typeNames !== undefined });
  const { data: list = NO_ACCOUNTS } = accounts;
  const all = useMemo(() => accountLookupOptions(list), [list]);
  // `typeNames` is compared by identity, so a caller that builds a new array at each render has
  // the options worked out again each time.
  const options = useMemo(() => {
    if (!typeNames) return all;
    // The ids follow the sequence of `typeNames`. Until the types have come there are no ids, and
    // so no options.
    const chosen = typeNames.flatMap(wanted =>
      (types.data ?? []).filter(({ name }) => name === wanted).map(({ id }) => id),
    );
    // For Bank before Cash, this puts all bank accounts first and then the cash accounts, each
    // group in the sequence of `all`. The line below keeps the sequence of `all` throughout, so
    // the types mix.
    if (inTypeOrder) return chosen.flatMap(id => all.filter(({ typeId }) => typeId === id));
    return all.filter(({ typeId }) => chosen.includes(typeId));
  }, [all, types.data, typeNames, inTypeOrder]);
  return {
    options,
    accounts: list,
    loading: accounts.isPending || (typeNames !== undefined && types.isPending),
    error: accounts.error ?? (typeNames ? types.error : null),
  };
}

interface AccountPickerProps extends Pick<AccountOptions, 'options' | 'loading'> {
  id: string;
  label?: string;
  /** The chosen account's id. */
  value: string;
  onSelect: (account: AccountOption) => void;
  autoFocus?: boolean;
  placeholder?: string | undefined;
}

/** Chooses the one account that a report is about. */
export function AccountPicker(props: AccountPickerProps) {
  const { id, label = 'A/c Name', value, options, loading, onSelect, autoFocus = false } = props;
  const { placeholder = 'Type the account (F2 lists all)' } = props;
  const refresh = useFreshLookups(LOOKED_UP);
  const chosen = options.find(option => option.value === value);
  // An account is chosen, but its name can't be shown until the list is there. Once loading ends,
  // an id that isn't among the options gets an empty label instead of “Loading…”.
  const isNameless = value !== '' && !chosen && loading;
  usePaperWaits(isNameless);
  return (
    <Field label={label} htmlFor={id} width="27rem">
      <Lookup
        id={id}
        columns={accountLookupColumns}
        panelWidth={620}
        placeholder={placeholder}
        data-autofocus={autoFocus ? '' : undefined}
        data-enter-advance=""
        options={options}
        value={value}
        label={chosen?.label ?? (isNameless ? 'Loading…' : '')}
        loading={loading}
        onRefresh={refresh}
        onSelect={onSelect}
      />
    </Field>
  );
}
