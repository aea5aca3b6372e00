/*
 * Registers a device with its store and makes a registered device the store's main device. A
 * take-over looks up the rule for the requested action, reads the authority from the service and
 * runs all refusals before anything is closed. Only then are the open years closed, the
 * acknowledged backups installed as copies and the service asked to switch. The authority read at
 * the start stays the reference throughout: its epoch marks the installed copies and later shows
 * whether a call went through.
 */
import type { Authority } from '@zarvo/native-contract/authority';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { StoreDevice } from '@zarvo/native-contract/bridge';
import * as authorityCalls from '@zarvo/native-contract/control/authority';
import { isRecord } from '@zarvo/values/record';
import type { NativeHost } from './native-host';
import { retrying } from './retrying';
import { askAsDevice, readAuthority, readBackup, requireIdentifier } from './store-calls';
import { isVerifiedOf } from './year-backups';

type ActionBody = Record<string, unknown>;

/**
 * The year is undefined where the page named a single backup without one. The id stays unknown
 * until readAcknowledged has checked that it is a string.
 */
type Acknowledged = [ledgerId: string | undefined, backupId: unknown];

interface Activation {
  endpoint: Parameters<typeof askAsDevice<Authority>>[1];
  /** Why this device may not take the books over; empty when it may. */
  refusal(authority: Authority, deviceId: string, body: ActionBody): string;
}

const WAIT_FOR_LEASE = 'Wait for the previous editing access to expire before changing primary';

/** The ways in which a device becomes its store's main device. */
const ACTIVATIONS: Record<string, Activation> = {
  activate: {
    endpoint: authorityCalls.activatePrimary,
    // Both must hold: a store that is unassigned at epoch 3 is refused as well.
    refusal: ({ status, epoch }) =>
      status === 'unassigned' && epoch === 0
        ? ''
        : 'A primary device is already assigned. Refresh the store before continuing.',
  },
  'handoff-ack': {
    endpoint: authorityCalls.acceptHandoff,
    refusal: (authority, deviceId, { handoff_id }) => {
      const isOurs =
        authority.status === 'frozen' &&
        authority.target_device_id === deviceId &&
        authority.handoff_id === handoff_id;
      // Comes before the lease check, so a device that isn't the target is not told to wait for
      // something it will not get.
      if (!isOurs) return 'This transfer is no longer assigned to this device';
      return isLeaseOver(authority) ? '' : WAIT_FOR_LEASE;
    },
  },
  'recovery-activate': {
    endpoint: authorityCalls.recoverPrimary,
    refusal: (authority, _deviceId, { acknowledge_data_loss }) => {
      if (!isLeaseOver(authority)) return WAIT_FOR_LEASE;
      // Takes the boolean only; "true" or 1 from a page is refused.
      const isAcknowledged = authority.epoch >= 1 && acknowledge_data_loss === true;
      return isAcknowledged ? '' : 'Acknowledge the possible loss of changes before recovery';
    },
  },
};

interface DeviceAction {
  host: NativeHost;
  storeId: string;
  action: string;
  body: ActionBody;
  retryDelaysMs: readonly number[];
  /** Closes what is open of the store; called once nothing stands in the way any more. */
  closeYears(): Promise<void>;
}

/** Installs the acknowledged backups, then has the control service make this device the main device. */
export async function becomeMainDevice(request: DeviceAction): Promise<Authority> {
  const { host, storeId, action, body, retryDelaysMs, closeYears } = request;
  // The action is free text from a page. Without the check for own keys, a name such as
  // "constructor" would find something inherited from Object.
  const activation = Object.hasOwn(ACTIVATIONS, action) ? ACTIVATIONS[action] : undefined;
  if (!activation) throw new Error('Unsupported device action');

  const authority = await retrying(retryDelaysMs, () => readAuthority(host, storeId, 'account'));
  const device = await host.getDevice(storeId);
  if (!device || authority.primary_device_id === device.id) {
    throw new Error('The current primary data cannot be replaced by an activation request');
  }
  const refusal = activation.refusal(authority, device.id, body);
  if (refusal) throw new Error(refusal);
  const acknowledged = acknowledgedBackups(body);
  if (!acknowledged.length) throw new Error('Restore the verified backup before making this device primary');

  // From here on things change. A failure further down does not reopen the years or undo installed
  // copies.
  await closeYears();
  const ack_backups: Record<string, string> = {};
  for (const [year, backupId] of acknowledged) {
    const backup = await readAcknowledged(request, year, backupId);
    // The year is taken from the backup, since the request may not have named it.
    const { ledger_id: ledgerId } = backup;
    const { epoch } = authority;
    // Installed as a copy under the old epoch, for example 0 at a first activation, because the
    // service has not agreed yet.
    await host.prepare({ storeId, ledgerId, backup, epoch, primary: false, replace: true });
    ack_backups[ledgerId] = backup.id;
  }

  // The service wants to know each backup's year, also where the page has named none.
  const post = () => askAsDevice(host, activation.endpoint, storeId, { ...body, ack_backups });
  return retrying(retryDelaysMs, post, async () => {
    // The answer of a call that went through may have been lost.
    const now = await readAuthority(host, storeId, 'account');
    // The epoch must have risen too, as from 0 to 1; otherwise the request is sent again.
    const isDone = now.primary_device_id === device.id && now.epoch > authority.epoch;
    return isDone ? now : post();
  });
}

/** Pairs of year and backup; a single backup may come without its year. */
function acknowledgedBackups({ ack_backups, ack_backup_id, backup_id }: ActionBody): Acknowledged[] {
  // A map wins over single ids even when it is empty, and an empty one is then refused for lack of
  // backups.
  if (isRecord(ack_backups)) return Object.entries(ack_backups);
  const single = [ack_backup_id, backup_id].find(id => typeof id === 'string');
  return single === undefined ? [] : [[undefined, single]];
}

async function readAcknowledged(
  { host, storeId, retryDelaysMs }: DeviceAction,
  ledgerId: string | undefined,
  backupId: unknown,
): Promise<BackupRecord> {
  if (typeof backupId !== 'string') throw new Error('Invalid backup acknowledgement');
  const backup = await retrying(retryDelaysMs, () => readBackup(host, { storeId, ledgerId }, backupId));
  // Without a named year the backup is held against its own, so the year can't mismatch.
  if (isVerifiedOf(backup, ledgerId ?? backup.ledger_id)) return backup;
  throw new Error('Backup acknowledgement does not match this financial year');
}

function isLeaseOver({ lease_valid, lease_expires_at }: Authority): boolean {
  // Follows the service's verdict and never compares the date with this device's clock.
  return !lease_valid && lease_expires_at !== '';
}

export function registerDevice(
  host: NativeHost,
  { storeId, label, replace }: { storeId: string; label: string; replace?: boolean },
): Promise<StoreDevice> {
  // Trimmed before it is cut, so leading spaces don't use up the 100 characters.
  return host.registerDevice(requireIdentifier(storeId), label.trim().slice(0, 100), replace === true);
}
