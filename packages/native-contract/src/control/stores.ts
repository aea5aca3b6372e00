import * as z from 'zod/mini';
import { anyGstin } from '../any-gstin';
import type { Authority } from '../authority';
import { endpoint } from '../endpoint';

/** One company of the signed-in account. */
export interface ControlStore {
  store_id: string;
  trade_name: string;
  place: string;
  gstin: string;
  /** A "worker" may not manage the store; any other role may. */
  role: string;
  authority: Authority;
  ledgers: ControlLedger[];
  devices: ControlDevice[];
}

/** One financial year. */
export interface ControlLedger {
  ledger_id: string;
  fy_start: string;
  fy_end: string;
  /** Empty while there is none. */
  latest_verified_backup_id: string;
  latest_backup: { captured_at: string };
}

export interface ControlDevice {
  device_id: string;
  label: string;
  revoked: boolean;
  created_at: string;
  last_seen_at: string;
}

export const listStores = endpoint('GET', '/api/control/stores').answers<{ items: ControlStore[] }>();

export const readStoreGstin = endpoint('GET', '/api/control/stores/:store/gstin').answers<{
  gstin: string;
}>();

/** For a GSTIN that can't exist, and so was mistyped. */
export const correctStoreGstin = endpoint('PUT', '/api/control/stores/:store/gstin', {
  body: z.object({ gstin: anyGstin }),
}).answers();
