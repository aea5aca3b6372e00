import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { accountsQuery, accountTypesQuery } from '~/masters/account-queries';
import { accountName } from '~/masters/account-rules';
import { partyOptions } from './bill-party';

const NO_ACCOUNTS: readonly never[] = [];

/** The accounts with their types, their names by id, and whom a document of this type can be made out to. */
export function useBillAccounts(type: string) {
  const accounts = useQuery(accountsQuery);
  const accountTypes = useQuery(accountTypesQuery);
  const { data = NO_ACCOUNTS } = accounts;
  const accountNames = useMemo(
    () => new Map(data.map(account => [account.id, accountName(account)])),
    [data],
  );
  const parties = useMemo(() => partyOptions(data, accountTypes.data, type), [data, accountTypes.data, type]);
  return { accounts, accountTypes, accountNames, parties };
}
