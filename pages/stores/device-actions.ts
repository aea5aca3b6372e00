import type { ControlLedger, ControlStore } from '@zarvo/native-contract/control/stores';
import { isRecord } from '@zarvo/values/record';
import { toast } from '~/kit/toast/toast';
import { listBackups, removeDevice, setDeviceLabel } from '~/runtime/control/control-client';
import { runStoreAction, showActionError, showActionNotice } from './action-state';
import { refreshStores } from './directory/store-queries';
import type { DecisionInput } from './open-decision';
import { type ActionContext, type AfterOpen, applyOpenedSession, beginOpening } from './open-year';
import { isFinalBackupVerified, type RestorePointRow } from './restore-points';

// A company's devices and its backups.

/** Asks for the PIN and gives what was typed once that may restore, or null where the user gives up. */
export type AskRestorePin = (mayRestore: (typed: string) => Promise<boolean>) => Promise<string | null>;

/** For books that begin anew with a backup. Bills that customers have keep their numbers only in this order. */
export const ENTER_AGAIN =
  'What was saved later is missing: look at your last bills and enter again what is not there, before the next customer’s bill and in the order of its numbers. Then each gets its number again.';

interface Restore {
  point: RestorePointRow;
  asMain: boolean;
  askPin: AskRestorePin;
}

/** The main device restores its books in place; any other one shows them as they were, which needs no admin PIN. */
export async function restoreBackup(
  { bridge }: ActionContext,
  { store, ledger }: DecisionInput,
  { point, asMain, askPin }: Restore,
  afterOpen: AfterOpen,
): Promise<boolean> {
  if (!bridge || !ledger) return false;
  const { id: backupId, taken } = point;
  const year = { storeId: store.store_id, ledgerId: ledger.ledger_id };
  const mayRestore = async (pin: string) => (await bridge.mayRestore?.({ ...year, pin })) ?? true;
  const pin = asMain ? await pinToRestore(mayRestore, askPin) : '';
  if (pin === null) return false;
  return runStoreAction('restore', async () => {
    const { isReplacedKept } = await bridge.restore({ ...year, backupId, ...(pin && { pin }) });
    await refreshStores();
    const ticket = beginOpening();
    const session = await bridge.openLedger({ ...year, mode: 'local', ...(!asMain && { backupId }) });
    await applyOpenedSession(ticket, session);
    afterOpen();
    if (!asMain) toast.success(`This device's copy now shows ${taken}.`);
    else if (isReplacedKept) toast.success(`Restored to ${taken}. The data it replaced was backed up first.`);
    else toast.warning(`Restored to ${taken}. ${ENTER_AGAIN}`, { durationMs: 0 });
  });
}

/** The PIN for a restore: empty where the books have none, null where the user gave up and they stay as they are. */
async function pinToRestore(
  mayRestore: (typed: string) => Promise<boolean>,
  askPin: AskRestorePin,
): Promise<string | null> {
  let isFree = false;
  const isKnown = await runStoreAction('ask-lock', async () => {
    isFree = await mayRestore('');
  });
  if (!isKnown) return null;
  if (isFree) return '';
  const pin = await askPin(mayRestore);
  if (pin === null) showActionError('Restoring needs the admin PIN of these books. Nothing was changed.');
  return pin;
}

export async function backUpNow(
  { bridge }: ActionContext,
  store: ControlStore,
  ledger: ControlLedger,
): Promise<boolean> {
  if (!bridge) return false;
  return runStoreAction('backup', async () => {
    const made = await bridge.backup({ storeId: store.store_id, ledgerId: ledger.ledger_id });
    await refreshStores();
    showActionNotice(
      isVerified(made) ? 'Backed up and verified.' : 'Backed up. It can be restored once it is verified.',
    );
  });
}

export function renameDevice(
  { base, session }: ActionContext,
  store: ControlStore,
  deviceId: string,
  label: string,
): Promise<boolean> {
  return runStoreAction('rename', async () => {
    await setDeviceLabel(base, session?.token ?? '', store.store_id, deviceId, label.trim());
    await refreshStores();
    showActionNotice(`Renamed to ${label.trim()}.`);
  });
}

/** What is asked before a device is removed. */
export function removalQuestion({ trade_name }: ControlStore, name: string) {
  return {
    title: `Remove ${name}?`,
    body: `${name} can no longer open ${trade_name}. Signing in on it again adds it back.`,
    action: 'Remove',
  };
}

export function removeDeviceAction(
  { base, session }: ActionContext,
  store: ControlStore,
  deviceId: string,
  name: string,
): Promise<boolean> {
  return runStoreAction('remove', async () => {
    await removeDevice(base, session?.token ?? '', store.store_id, deviceId);
    await refreshStores();
    showActionNotice(`${name} can no longer open ${store.trade_name}.`);
  });
}

/** Whether this device's last work of every year, as the main device of that epoch, is in a backup. */
export async function finalBackupsVerified(
  { base, session }: ActionContext,
  { store_id, ledgers }: ControlStore,
  device: string,
  epoch: number,
): Promise<boolean> {
  if (!session || ledgers.length === 0) return false;
  for (const { ledger_id } of ledgers) {
    const backups = await listBackups(
      base,
      session.token,
      store_id,
      ledger_id,
      backup => (backup.epoch ?? 0) < epoch || (backup.device === device && backup.epoch === epoch),
    );
    if (!isFinalBackupVerified(backups, device, epoch)) return false;
  }
  return true;
}

function isVerified(backup: unknown): boolean {
  return isRecord(backup) && backup.verification_status === 'verified';
}
