import { type ActiveSession, activeSession } from './active-session';
import { readSnapshotDescriptor, type SnapshotDescriptor } from './snapshot-descriptor';

type Permission = 'accounting.read' | 'accounting.write';

export type RuntimeMode =
  | ActiveSession['mode']
  | SnapshotDescriptor['mode']
  | 'local'
  /** No books are open: the page shows the list of stores. */
  | 'control_launcher';

/** How this page runs, at this moment. */
export interface RuntimeConfig extends Partial<Omit<SnapshotDescriptor, 'mode'>> {
  mode: RuntimeMode;
  permissions: readonly Permission[];
}

declare global {
  interface Window {
    /** Set by a host page that shows books of its own, to say how. */
    readonly __ZARVO_RUNTIME_CONFIG__?: Partial<RuntimeConfig>;
  }
}

const READ: readonly Permission[] = ['accounting.read'];
const READ_AND_WRITE: readonly Permission[] = ['accounting.read', 'accounting.write'];

export function runtimeConfig(): RuntimeConfig {
  if (typeof window === 'undefined') return { mode: 'control_launcher', permissions: [] };

  const session = activeSession();
  if (session) {
    const { mode, storeId, ledgerId, writeAllowed } = session;
    const writable = mode !== 'managed_readonly' && writeAllowed !== false;
    return { mode, storeId, ledgerId, permissions: writable ? READ_AND_WRITE : READ };
  }

  const descriptor = readSnapshotDescriptor();
  if (descriptor) return { ...descriptor, permissions: READ };

  const given: unknown = window.__ZARVO_RUNTIME_CONFIG__;
  if (typeof given === 'object' && given !== null) {
    return { mode: 'local', permissions: READ_AND_WRITE, ...given };
  }
  return { mode: 'control_launcher', permissions: [] };
}

/** Whether books are open. Otherwise the page shows stores or backups to choose from, and there is nobody to ask. */
export function hasOpenBooks({ mode }: RuntimeConfig): boolean {
  return mode !== 'control_launcher' && mode !== 'online_launcher';
}

export function isSnapshotReadonly(config = runtimeConfig()): boolean {
  return config.mode === 'snapshot_readonly';
}

/** When the backup was taken that this page shows; empty where it shows the books themselves. */
export function shownBackupTime(): string {
  const session = activeSession();
  if (!session) return readSnapshotDescriptor()?.capturedAt ?? '';
  return (session.mode === 'managed_readonly' && session.backupCapturedAt) || '';
}

/** Whether the books can't be changed here: screens then hide or disable whatever would do so. */
export function isReadOnlyRuntime(config: RuntimeConfig): boolean {
  switch (config.mode) {
    case 'snapshot_readonly':
    case 'online_launcher':
    case 'managed_readonly':
      return true;
    case 'managed_primary':
    case 'connected_primary':
      return !config.permissions.includes('accounting.write');
    default:
      return false;
  }
}

/** Whether the books can be changed here as soon as their main device is back. */
export function isEditingPaused(): boolean {
  const config = runtimeConfig();
  const hasMainDevice = config.mode === 'managed_primary' || config.mode === 'connected_primary';
  return hasMainDevice && isReadOnlyRuntime(config);
}
