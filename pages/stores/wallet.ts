import { queryOptions, useQuery } from '@tanstack/react-query';
import type { WalletEntry } from '@zarvo/native-contract/control/wallet';
import { formatMoney } from '@zarvo/values/format';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { fetchWallet, fetchWalletUsage } from '~/runtime/control/control-client';
import type { StoreDirectory } from './store-directory';

// What paid services cost, such as reading bills from photos. A store pays from its owner's wallet.

const ASK_EVERY_MS = 60_000;

interface WalletOf extends Pick<StoreDirectory, 'base' | 'session'> {
  storeId: string | undefined;
}

export function useWallet({ base, session, storeId = '' }: WalletOf) {
  return useQuery(
    queryOptions({
      queryKey: ['control-wallet', base, storeId, session?.userId ?? ''],
      queryFn: () => fetchWallet(base, session?.token ?? '', storeId),
      enabled: Boolean(base && session && storeId),
      refetchInterval: ASK_EVERY_MS,
    }),
  );
}

/** What the wallet was used for. The service tells that to its owner alone. */
export function useWalletUsage({ base, session, storeId = '' }: WalletOf, enabled: boolean) {
  return useQuery(
    queryOptions({
      queryKey: ['control-wallet-usage', base, storeId, session?.userId ?? ''],
      queryFn: () => fetchWalletUsage(base, session?.token ?? '', storeId),
      enabled: Boolean(enabled && base && session && storeId),
    }),
  );
}

export function formatPaise(amount: number): string {
  return formatMoney(amount / 100);
}

/** The time of an entry as it was in India, whatever this computer's own is. */
export function walletTime({ at }: Pick<WalletEntry, 'at'>): string {
  return formatIstDateTime(`${at.replace(' ', 'T')}+05:30`);
}
