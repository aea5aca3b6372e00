import type { Authority } from '@zarvo/native-contract/authority';
import { freezeHandoff, startHandoff } from '@zarvo/native-contract/control/authority';
import type { NativeHost } from './native-host';
import { askAsDevice, isMainDevice, readAuthority } from './store-calls';

/** What a main device does with its own engines while it is moving away. */
interface LeavingSteps {
  /** No save follows. */
  freeze(): Promise<void>;
  backUp(ledgerId: string): Promise<unknown>;
  stop(): Promise<void>;
}

/**
 * The old main device's side of a move: stop editing, say so, and hand every year over in a final backup. It can be
 * repeated from the start after a failure at any step.
 */
export async function finishSourceTransfer(
  host: NativeHost,
  storeId: string,
  { status, epoch, handoff_id, primary_device_id }: Authority,
  { freeze, backUp, stop }: LeavingSteps,
): Promise<void> {
  await freeze();
  if (status === 'pending') await askAsDevice(host, freezeHandoff, storeId, { epoch, handoff_id });
  const frozen = await readAuthority(host, storeId, 'device');
  const isSame =
    frozen.status === 'frozen' &&
    frozen.epoch === epoch &&
    frozen.handoff_id === handoff_id &&
    frozen.primary_device_id === primary_device_id;
  if (!isSame) throw new Error('Transfer authority changed; retained data has not been replaced');
  for (const { ledger_id: ledgerId } of frozen.ledgers) {
    if (!frozen.final_backups?.[ledgerId]) await backUp(ledgerId);
  }
  await stop();
}

export function isMoving({ handoff_id, status }: Authority): boolean {
  return Boolean(handoff_id) && (status === 'pending' || status === 'frozen');
}

type Leave = (authority: Authority) => Promise<void>;

/** Asks for a move; when this device is the one that the books leave, its side of it follows at once. */
export async function startTransfer(
  host: NativeHost,
  storeId: string,
  body: object,
  leave: Leave,
): Promise<Authority> {
  const authority = await askAsDevice(host, startHandoff, storeId, body);
  if (isMoving(authority) && (await isMainDevice(host, storeId, authority))) await leave(authority);
  return authority;
}

/** Takes up a move that was interrupted on the old main device. */
export async function resumeTransfer(host: NativeHost, storeId: string, leave: Leave): Promise<Authority> {
  const authority = await readAuthority(host, storeId, 'account');
  if (!isMoving(authority) || !(await isMainDevice(host, storeId, authority))) {
    throw new Error('Only the current primary device can finish preparing this transfer');
  }
  await leave(authority);
  return readAuthority(host, storeId, 'account');
}
