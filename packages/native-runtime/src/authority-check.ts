import type { Authority } from '@zarvo/native-contract/authority';
import { authorityHeard, readEngineStatus, refusalHeard, tellEngine } from './engine-calls';
import type { NativeHost } from './native-host';
import { isMainDevice, readAuthority, renewLease } from './store-calls';

/** A year that was opened here as its store's main device. */
interface MainDeviceYear {
  host: NativeHost;
  /** The epoch that its engine works under. */
  epoch: number | null;
  /** Nothing is saved in it any more. */
  isRetiring: boolean;
}

interface AuthorityCheck<Year extends MainDeviceYear> {
  host: NativeHost;
  storeId: string;
  /** Those open at the moment. */
  years(): Year[];
  /** The years can't go on as they are: another device or epoch, or a move under way. */
  changed(authority: Authority): Promise<void>;
  unhealthy(year: Year): Promise<void>;
}

/**
 * Asks who keeps the store's books, tells the engines, and renews the lease while at least one of them is well. Answers
 * the authority where this device goes on as the main one.
 */
export async function checkAuthority<Year extends MainDeviceYear>({
  host,
  storeId,
  years,
  changed,
  unhealthy,
}: AuthorityCheck<Year>): Promise<Authority | null> {
  const edited = () => years().filter(({ isRetiring }) => !isRetiring);
  let authority: Authority;
  try {
    authority = await readAuthority(host, storeId, 'device');
  } catch (error) {
    const heard = refusalHeard(error);
    if (heard) await Promise.all(edited().map(year => tellEngine(year.host, heard)));
    return null;
  }
  const { epoch, status } = authority;
  await Promise.all(edited().map(year => tellEngine(year.host, authorityHeard(authority))));

  const isSettled =
    status === 'active' &&
    (await isMainDevice(host, storeId, authority)) &&
    years().every(year => year.epoch === epoch && !year.isRetiring);
  if (!isSettled) {
    await changed(authority);
    return null;
  }

  let isAnyHealthy = false;
  for (const year of edited()) {
    if (await isHealthy(year.host, epoch)) isAnyHealthy = true;
    else await unhealthy(year);
  }
  if (!isAnyHealthy || !edited().length) return null;
  await renewLease(host, storeId, epoch);
  return authority;
}

async function isHealthy(host: NativeHost, epoch: number): Promise<boolean> {
  try {
    const status = await readEngineStatus(host);
    return status.ready && status.epoch === epoch;
  } catch {
    return false;
  }
}
