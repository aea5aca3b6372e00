import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { OperationPhase } from '@zarvo/native-contract/ledger-session';
import type { NativeHost, Year } from './native-host';
import { readBackup } from './store-calls';

// Every copy of a year's books comes from a verified backup. Here the right one is found.

/** Tells the pages what an operation is doing. */
export function report(host: NativeHost, { storeId, ledgerId }: Year, phase: OperationPhase): void {
  try {
    host.progress?.({ storeId, ledgerId, phase });
  } catch {
    // Whoever watches the progress can't hold it up.
  }
}

/** The named backup, or the newest. */
export async function findBackup(
  host: NativeHost,
  year: Year,
  backupId = 'latest',
  otherwise = 'A verified backup for this financial year is required',
): Promise<BackupRecord> {
  report(host, year, 'finding');
  const backup = await readBackup(host, year, backupId);
  if (isVerifiedOf(backup, year.ledgerId)) return backup;
  throw new Error(otherwise);
}

/** A copy that stays on the device opens at once; the pages offer a newer backup when there is one. */
export async function findKeptBackup(
  host: NativeHost,
  year: Year,
  epoch: number,
): Promise<BackupRecord | null> {
  try {
    const copy = await host.installedCopy?.(year);
    if (!copy?.backupId || copy.writable || copy.epoch !== epoch) return null;
    const backup = await findBackup(host, year, copy.backupId);
    return backup.id === copy.backupId ? backup : null;
  } catch {
    return null;
  }
}

export function isVerifiedOf(backup: BackupRecord, ledgerId: string): boolean {
  return backup.verification_status === 'verified' && backup.ledger_id === ledgerId;
}
