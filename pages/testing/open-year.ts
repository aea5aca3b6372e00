import type { LedgerSession } from '@zarvo/native-contract/ledger-session';

interface OpenedYear {
  apiBaseUrl: string;
  headers: Record<string, string>;
  /** The main device's own, unless another one is given. */
  mode?: LedgerSession['mode'] | undefined;
}

/** Runs in a page before its scripts: what a tab of the window knows when a year is open in it. */
export function openYear({ apiBaseUrl, headers, mode = 'managed_primary' }: OpenedYear): void {
  const session = { apiBaseUrl, headers, mode, storeId: 'store', ledgerId: 'year' };
  const account = { token: 'token', userId: 'user', email: 'lakshmi@example.in' };
  const never = () => () => undefined;
  Object.assign(window, {
    zarvo: {
      getEnvironment: async () => ({}),
      getDevice: async () => null,
      onForwardedSave: never,
      onOperationProgress: never,
    },
    zarvoTabs: {
      getContext: async () => ({ tabId: 'tab', account, session }),
      onContext: never,
      update: async () => undefined,
    },
  });
}
