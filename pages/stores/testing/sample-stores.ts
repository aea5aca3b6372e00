/*
 * Builds the companies, years, authorities and moves that tests start from. Each builder returns a
 * new object whose fields the caller may override, and storeOf nests the results of the other two
 * that it needs. Overrides replace whole fields, so a changed authority is best made with
 * authorityOf.
 */
import type { Authority, Handoff } from '@zarvo/native-contract/authority';
import type { ControlLedger, ControlStore } from '@zarvo/native-contract/control/stores';

/** The present time of these tests, which is 10:00 in India. */
export const NOW = Date.parse('2025-06-10T04:30:00Z');
export const LATER = new Date(NOW + 45_000).toISOString();

/**
 * The backup was taken at 09:05 in India, 55 minutes before NOW, and its id is the one that
 * authorityOf names as the last verified.
 */
export function yearOf(year: Partial<ControlLedger> = {}): ControlLedger {
  return {
    ledger_id: 'year-25',
    fy_start: '2025-04-01',
    fy_end: '2026-03-31',
    latest_verified_backup_id: 'backup-2',
    latest_backup: { captured_at: '2025-06-10T03:35:00Z' },
    ...year,
  };
}

/** An active main device, which nobody has named yet. */
export function authorityOf(authority: Partial<Authority> = {}): Authority {
  return {
    epoch: 1,
    primary_device_id: '',
    primary_label: '',
    status: 'active',
    lease_expires_at: '',
    lease_valid: false,
    last_verified_backup_id: 'backup-2',
    ledgers: [],
    ...authority,
  };
}

/** A move of the main device that has just begun. */
export function moveTo(target: string, more: Partial<Handoff> = {}): Handoff {
  return {
    handoff_id: 'move',
    target_device_id: target,
    started_at: '',
    final_backup_id: '',
    final_backup_verification_status: '',
    final_backups: {},
    ...more,
  };
}

export function storeOf(store: Partial<ControlStore> = {}): ControlStore {
  return {
    store_id: 'lakshmi',
    trade_name: 'Sri Lakshmi Traders',
    place: 'Guntur',
    gstin: '37ABCDE1234F1Z5',
    role: 'owner',
    authority: authorityOf(),
    ledgers: [yearOf()],
    devices: [],
    ...store,
  };
}
