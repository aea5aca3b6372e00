import type { OnlineLedger } from '@zarvo/native-contract/online/online';
import { row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { SignIn } from '../accounts/tokens';
import type { Control } from '../control';
import { listStores } from '../stores';

// Which books a reader may see. What isn't his is answered like what doesn't exist.

export interface ReadableBackup {
  id: string;
  page_list: number;
  store_id: string;
  store_name: string;
  gstin: string;
  ledger_id: string;
  fy_start: string;
  fy_end: string;
  sha256: string;
  source_size: number;
  captured_at: string;
  kind: string;
  source: string;
}

export function readableLedgers(control: Control, signIn: SignIn): OnlineLedger[] {
  return listStores(control, signIn).flatMap(({ store_id, trade_name, gstin, ledgers }) =>
    ledgers.map(({ ledger_id, fy_start, fy_end, latest_verified_backup_id, latest_backup }) => ({
      ledger_id,
      store_id,
      store_name: trade_name,
      gstin,
      fy_start,
      fy_end,
      latest_backup_id: latest_verified_backup_id,
      latest_captured_at: latest_backup.captured_at,
    })),
  );
}

/** The store of a year that the reader may see. */
export function storeOfLedger(control: Control, signIn: SignIn, ledger: string): string {
  const found = readableLedgers(control, signIn).find(({ ledger_id }) => ledger_id === ledger);
  if (!found) throw new Refusal(404, 'You have no access to that year. Ask the owner.');
  return found.store_id;
}

export const NOT_READABLE = 'This backup is not available to you.';

export function requireReadable(control: Control, signIn: SignIn, backup: string): ReadableBackup {
  const found = findReadable(control, signIn, backup);
  if (!found) throw new Refusal(404, NOT_READABLE);
  return found;
}

export function findReadable(control: Control, signIn: SignIn, backup: string): ReadableBackup | undefined {
  return row<ReadableBackup>(
    control.database,
    `SELECT b.id, b.page_list, b.sha256, b.source_size, b.captured_at, b.kind, b.source,
       l.id AS ledger_id, l.fy_start, l.fy_end, s.id AS store_id, s.trade_name AS store_name, s.gstin
     FROM backups b JOIN ledgers l ON l.id = b.ledger JOIN stores s ON s.id = l.store
     JOIN members m ON m.store = s.id AND m.account = ?
     WHERE b.id = ? AND s.id NOT IN (SELECT store FROM lost_stores WHERE sign_in = ?)`,
    signIn.account.id,
    backup,
    signIn.id,
  );
}
