import type { Authority } from '@zarvo/native-contract/authority';
import { pause } from '@zarvo/values/pause';
import { checkAuthority } from './authority-check';
import type { NativeHost } from './native-host';
import { isMainDevice } from './store-calls';

interface Heartbeat {
  host: NativeHost;
  storeId: string;
  epoch: number;
  everyMs: number;
  isLive(): boolean;
  /** Ends editing here, for good or for a move; false when it must be tried again at the next beat. */
  endEditing(authority: Authority, isReplaced: boolean): Promise<boolean>;
}

/** Keeps a main device's lease for as long as its year is open and it may edit. */
export async function keepBeating({ host, storeId, epoch, everyMs, isLive, endEditing }: Heartbeat) {
  let isOver = false;
  while (!isOver) {
    await pause(everyMs);
    if (!isLive()) return;
    await checkAuthority({
      host,
      storeId,
      years: () => (isLive() ? [{ host, epoch, isRetiring: false }] : []),
      changed: async authority => {
        const isReplaced = authority.epoch !== epoch || !(await isMainDevice(host, storeId, authority));
        isOver = await endEditing(authority, isReplaced);
      },
      unhealthy: async () => undefined,
    }).catch(() => undefined);
  }
}
