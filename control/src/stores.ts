import type { Authority, AuthorityStatus } from '@zarvo/native-contract/authority';
import type { ControlDevice, ControlLedger, ControlStore } from '@zarvo/native-contract/control/stores';
import { rows, run, tuples, value } from '@zarvo/service/database';
import { timeLeftMs } from '@zarvo/values/time-left';
import type { SignIn } from './accounts/tokens';
import { type Control, inOneStep } from './control';

/** A store with all that its authority is made of. */
export interface Store {
  id: string;
  tradeName: string;
  place: string;
  gstin: string;
  status: AuthorityStatus;
  epoch: number;
  primaryDevice: string;
  leaseExpiresAt: string;
  /** The id of the move under way; empty while there is none, like the two fields below. */
  handoff: string;
  handoffTarget: string;
  handoffStartedAt: string;
  ledgers: ControlLedger[];
  devices: ControlDevice[];
  /** Ledger id → id of its final backup in the move under way. */
  finalBackups: Record<string, string>;
}

type StoreRow = Omit<Store, 'ledgers' | 'devices' | 'finalBackups'>;

export function listStores(control: Control, signIn: SignIn): ControlStore[] {
  const roles = rows<{ store: string; role: string }>(
    control.database,
    `SELECT store, role FROM members
       WHERE account = ? AND store NOT IN (SELECT store FROM lost_stores WHERE sign_in = ?)`,
    signIn.account.id,
    signIn.id,
  );
  const roleOf = new Map(roles.map(({ store, role }) => [store, role]));
  return readStores(control, [...roleOf.keys()]).map(store => ({
    store_id: store.id,
    trade_name: store.tradeName,
    place: store.place,
    gstin: store.gstin,
    role: roleOf.get(store.id) ?? '',
    authority: authorityOf(control, store),
    ledgers: store.ledgers,
    devices: store.devices,
  }));
}

/** Reads a store; the caller has seen to it that there is one. */
export function readStore(control: Control, id: string): Store {
  const [store] = readStores(control, [id]);
  if (!store) throw new Error('The store is gone.');
  return store;
}

/** The account that a store belongs to. */
export function ownerOf(control: Control, store: string): string | null {
  return value<string>(control.database, 'SELECT owner FROM stores WHERE id = ?', store) ?? null;
}

/**
 * Changes who keeps a store's books: `decide` refuses or names what becomes different. Two devices may ask in the
 * same instant, so the rules are looked at and the change is written in one step.
 */
export function changeAuthority(
  control: Control,
  id: string,
  decide: (store: Store) => Partial<Store>,
): Authority {
  return inOneStep(control, () => {
    const store = readStore(control, id);
    const changed = { ...store, ...decide(store) };
    run(
      control.database,
      `UPDATE stores SET status = ?, epoch = ?, primary_device = ?, lease_expires_at = ?,
           handoff = ?, handoff_target = ?, handoff_started_at = ? WHERE id = ?`,
      changed.status,
      changed.epoch,
      changed.primaryDevice,
      changed.leaseExpiresAt,
      changed.handoff,
      changed.handoffTarget,
      changed.handoffStartedAt,
      id,
    );
    return authorityOf(control, changed);
  });
}

export function authorityOf(control: Control, store: Store): Authority {
  const primary = store.devices.find(device => device.device_id === store.primaryDevice);
  const authority: Authority = {
    epoch: store.epoch,
    primary_device_id: store.primaryDevice,
    primary_label: primary?.label ?? '',
    status: store.status,
    lease_expires_at: store.leaseExpiresAt,
    lease_valid: holdsLease(control, store),
    ...(store.leaseExpiresAt && { lease_left_ms: leaseLeftMs(control, store) }),
    has_closed: control.relay.hasClosed(
      store.id,
      store.ledgers.map(({ ledger_id }) => ledger_id),
    ),
    last_verified_backup_id: latestBackupId(store),
    ledgers: store.ledgers.map(({ ledger_id }) => ({ ledger_id })),
    without_backup: store.ledgers
      .filter(({ latest_verified_backup_id }) => !latest_verified_backup_id)
      .map(({ ledger_id }) => ledger_id),
    open_elsewhere: store.ledgers
      .filter(({ ledger_id }) => control.relay.isOpenElsewhere(store.id, ledger_id))
      .map(({ ledger_id }) => ledger_id),
  };
  if (!store.handoff) return authority;
  const move = {
    handoff_id: store.handoff,
    target_device_id: store.handoffTarget,
    final_backup_id: finalBackupId(store),
    final_backups: store.finalBackups,
  };
  const verification = move.final_backup_id ? 'verified' : '';
  return {
    ...authority,
    ...move,
    handoff: {
      ...move,
      started_at: store.handoffStartedAt,
      final_backup_verification_status: verification,
    },
  };
}

export function holdsLease(control: Control, store: Store): boolean {
  return leaseLeftMs(control, store) > 0;
}

/** A main device at work has a new lease in a moment where its last one was given by a clock that ran ahead. */
function leaseLeftMs({ now, leaseMs }: Control, { leaseExpiresAt }: Store): number {
  return timeLeftMs(Date.parse(leaseExpiresAt), now(), 2 * leaseMs);
}

function latestBackupId(store: Store): string {
  let latest = { id: '', capturedAt: '' };
  for (const { latest_verified_backup_id: id, latest_backup } of store.ledgers) {
    if (latest_backup.captured_at > latest.capturedAt) latest = { id, capturedAt: latest_backup.captured_at };
  }
  return latest.id;
}

/**
 * The id of a move's only final backup. Callers take it for every year that has none of its own, so it is told only
 * where there is one year.
 */
function finalBackupId(store: Store): string {
  const [only] = Object.values(store.finalBackups);
  return store.ledgers.length === 1 && only ? only : '';
}

function readStores(control: Control, ids: string[]): Store[] {
  const chosen = JSON.stringify(ids);
  const found = rows<StoreRow>(
    control.database,
    `SELECT id, trade_name AS tradeName, place, gstin, status, epoch, primary_device AS primaryDevice,
         lease_expires_at AS leaseExpiresAt, handoff, handoff_target AS handoffTarget,
         handoff_started_at AS handoffStartedAt
       FROM stores WHERE id IN (SELECT value FROM json_each(?)) ORDER BY rowid`,
    chosen,
  );
  const ledgers = readLedgers(control, chosen);
  const devices = readDevices(control, chosen);
  return found.map(row =>
    Object.assign(row, {
      ledgers: ledgers.get(row.id) ?? [],
      devices: devices.get(row.id) ?? [],
      finalBackups: row.handoff ? readFinalBackups(control, row.handoff) : {},
    }),
  );
}

type LedgerRow = [
  store: string,
  id: string,
  start: string,
  end: string,
  backup: string | null,
  at: string | null,
];

function readLedgers(control: Control, stores: string): Map<string, ControlLedger[]> {
  const rows = tuples<LedgerRow>(
    control.database,
    `SELECT l.store, l.id, l.fy_start, l.fy_end, b.id, b.captured_at
       FROM ledgers l LEFT JOIN backups b ON b.number = (
         SELECT number FROM backups WHERE ledger = l.id AND kind <> 'before_restore' ORDER BY number DESC LIMIT 1)
       WHERE l.store IN (SELECT value FROM json_each(?)) ORDER BY l.fy_start`,
    stores,
  );
  return byStore(rows, ([, ledger_id, fy_start, fy_end, backup, at]) => ({
    ledger_id,
    fy_start,
    fy_end,
    latest_verified_backup_id: backup ?? '',
    latest_backup: { captured_at: at ?? '' },
  }));
}

type DeviceRow = [store: string, id: string, label: string, revoked: number, created: string, seen: string];

function readDevices(control: Control, stores: string): Map<string, ControlDevice[]> {
  const rows = tuples<DeviceRow>(
    control.database,
    `SELECT store, id, label, revoked, created_at, last_seen_at
       FROM devices WHERE store IN (SELECT value FROM json_each(?)) ORDER BY rowid`,
    stores,
  );
  return byStore(rows, ([, device_id, label, revoked, created_at, last_seen_at]) => ({
    device_id,
    label,
    revoked: revoked === 1,
    created_at,
    last_seen_at,
  }));
}

function readFinalBackups(control: Control, handoff: string): Record<string, string> {
  const rows = tuples<[ledger: string, id: string]>(
    control.database,
    "SELECT ledger, id FROM backups WHERE handoff = ? AND handoff <> '' ORDER BY number",
    handoff,
  );
  return Object.fromEntries(rows);
}

function byStore<Row extends [store: string, ...unknown[]], Value>(
  rows: Row[],
  makeValue: (row: Row) => Value,
): Map<string, Value[]> {
  const groups = new Map<string, Value[]>();
  for (const row of rows) {
    const group = groups.get(row[0]);
    if (group) group.push(makeValue(row));
    else groups.set(row[0], [makeValue(row)]);
  }
  return groups;
}
