import type { ControlLedger, ControlStore } from '@zarvo/native-contract/control/stores';
import {
  canManageStore,
  canRecover,
  everyYearBackedUp,
  isKeeperOnline,
  isMainDevice,
  isMainDeviceHere,
  isMoveTarget,
  isMoving,
  isMovingAway,
  isMovingElsewhere,
  moveReadyHere,
  moveStatusText,
} from './main-device';

// What opening a year means on this device. Every screen offers, blocks and explains a year by these functions.

export interface DecisionInput {
  store: ControlStore;
  /** The year in question; null for a company without years. */
  ledger: ControlLedger | null;
  /** This device's id for the company; null while it isn't registered there. */
  deviceId: string | null;
  /** The page has a host that can open books on this device. */
  native: boolean;
  now: number;
  /** It isn't known yet whether this device is registered. */
  checking: boolean;
}

export interface SetupStep {
  id: 'enroll' | 'finish-move' | 'accept-move';
  label: string;
  /** Whether the step can be carried out now. */
  ready: boolean;
}

/** What opening a year would do; `note` is the short text beside the year. */
export type OpenDecision =
  | { kind: 'none'; reason: string; note: string }
  | { kind: 'setup'; step: SetupStep; note: string }
  | { kind: 'open'; mode: 'local' | 'connected'; readOnly: boolean; note: string };

/** What this device may do about the main device. */
export type MainDeviceOffer =
  { kind: 'activate' } | { kind: 'move' | 'recover'; from: string } | { kind: 'wait'; reason: string };

export const NO_YEAR = 'This company has no financial year yet.';

const NO_BACKUP_OF_EVERY_YEAR = 'Every year needs a verified backup first.';

export function setupStep({ store, deviceId, native, now, checking }: DecisionInput): SetupStep | null {
  const { authority, ledgers } = store;
  if (checking || !canManageStore(store)) return null;
  if (authority.status === 'unmanaged') {
    return { id: 'enroll', label: 'Prepare existing data', ready: everyYearBackedUp(store) };
  }
  if (!native || !deviceId) return null;
  if (isMovingAway(authority, deviceId)) {
    return { id: 'finish-move', label: 'Finish moving the main device', ready: true };
  }
  if (authority.status !== 'frozen' || !isMoveTarget(authority, deviceId)) return null;
  const ids = ledgers.map(year => year.ledger_id);
  return {
    id: 'accept-move',
    label: 'Becoming the main device',
    ready: moveReadyHere(authority, deviceId, ids, now),
  };
}

export function openDecision(input: DecisionInput): OpenDecision {
  const { store, ledger, deviceId, native, now, checking } = input;
  const { authority } = store;
  if (checking) return { kind: 'none', reason: 'Setting up this device…', note: '' };
  const step = setupStep(input);
  // A step that takes in the books of the older application can wait, since these can be looked at meanwhile.
  if (step && step.id !== 'enroll') return { kind: 'setup', step, note: step.label };
  if (native && !deviceId) {
    return { kind: 'none', reason: 'This device is not set up for this company yet.', note: 'Not set up' };
  }
  if (!ledger) return { kind: 'none', reason: NO_YEAR, note: 'No year yet' };
  if (native && isMainDeviceHere(authority, deviceId)) {
    return { kind: 'open', mode: 'local', readOnly: false, note: 'Edit here' };
  }
  if (isKeeperOnline(authority, now) && !isMainDevice(authority, deviceId)) {
    const note = `Edit through ${authority.primary_label || 'the main device'}`;
    return { kind: 'open', mode: 'connected', readOnly: false, note };
  }
  if (canOpenReadOnly(input)) return { kind: 'open', mode: 'local', readOnly: true, note: 'Read-only copy' };
  return { kind: 'none', reason: 'No backup of this year yet.', note: 'No backup yet' };
}

function canOpenReadOnly({ store, ledger, deviceId, native, checking }: DecisionInput): boolean {
  const { authority } = store;
  if (checking || !ledger) return false;
  if (isMainDeviceHere(authority, deviceId) || isMovingAway(authority, deviceId)) return false;
  return !native || Boolean(ledger.latest_verified_backup_id);
}

export function mainDeviceOffer(input: DecisionInput): MainDeviceOffer | null {
  const { store, deviceId, native, now, checking } = input;
  const { authority, ledgers } = store;
  if (!native || !deviceId || checking || authority.status === 'unmanaged' || !canManageStore(store))
    return null;
  if (isMainDeviceHere(authority, deviceId) || isMovingAway(authority, deviceId)) return null;
  if (isMoving(authority) && isMoveTarget(authority, deviceId)) return null;

  const backedUp = everyYearBackedUp(store);
  if (authority.status === 'unassigned') {
    return backedUp ? { kind: 'activate' } : { kind: 'wait', reason: NO_BACKUP_OF_EVERY_YEAR };
  }
  if (isMovingElsewhere(store, deviceId)) {
    return { kind: 'wait', reason: moveStatusText(store, deviceId, now) };
  }
  const from = authority.primary_label || 'The main device';
  if (authority.status === 'active' && isKeeperOnline(authority, now)) return { kind: 'move', from };
  const backups = ledgers.map(year => year.latest_verified_backup_id);
  if (canRecover(authority, deviceId, backups, now)) return { kind: 'recover', from };
  const reason = `${from} was online a moment ago. Try again in a minute.`;
  return { kind: 'wait', reason: backedUp ? reason : NO_BACKUP_OF_EVERY_YEAR };
}
