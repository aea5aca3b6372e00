import type { Authority, RememberedAuthority } from '@zarvo/native-contract/authority';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type {
  ForwardedSave,
  HostEnvironment,
  RestoreOutcome,
  StoreDevice,
} from '@zarvo/native-contract/bridge';
import type { DatedTables } from '@zarvo/native-contract/dated-tables';
import { RUNTIME_SECRET_HEADER } from '@zarvo/native-contract/headers';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { RequestFailure } from '@zarvo/service/request-failure';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { becomeMainDevice, registerDevice } from './device-actions';
import { authorityHeard, freezeEngine, tellEngine } from './engine-calls';
import { hearChanges } from './follow-changes';
import { forwardedSave } from './forwarded-save';
import { keepBeating } from './heartbeat';
import { Listeners } from './listeners';
import type { NativeHost, Year } from './native-host';
import { serveRelay } from './serve-relay';
import { finishSourceTransfer, isMoving, resumeTransfer, startTransfer } from './source-transfer';
import { isMainDevice, ownAuthority, readAuthority, renewLease, requireIdentifier } from './store-calls';
import { findBackup, findKeptBackup, report } from './year-backups';

const NOT_HERE_YET =
  'This device has no current books of this year. They come from Zarvo’s account service: open them again once it can be reached.';

export interface ControllerOptions {
  retryDelaysMs?: readonly number[];
  /** False where others look after the authority and the relay of all open years together. */
  backgroundTasks?: boolean;
  beatEveryMs?: number;
  /** How long the main device waits for the service before it opens its books without it. */
  silentServiceMs?: number;
  /** Runs once an operation is about to replace data, after all its checks. */
  beforeReplacing?(): Promise<void>;
}

export interface LedgerOpening extends Year {
  /** "connected": edited through the store's main device. */
  mode: 'local' | 'connected';
  backupId?: string | undefined;
}

export interface Restore extends Year {
  backupId: string;
  /** The admin PIN of the books, or its recovery code, where they have one. */
  pin?: string;
}

/** As a page asks for it: the action may turn out to be none. */
export interface StoreAction {
  storeId: string;
  action: string;
  /** Goes to the control service unchanged. */
  body: Record<string, unknown>;
}

interface ActiveYear extends Year {
  epoch: number;
}

/**
 * Runs one financial year on this device and decides how: as the store's main device, as a read-only copy of a backup,
 * or through the main device. Whatever starts, stops or replaces books goes through one queue.
 */
export class Controller {
  readonly #host: NativeHost;
  readonly #options: Required<ControllerOptions>;
  readonly #operations = new SerialQueue();
  #isBusy = false;
  #active: ActiveYear | null = null;
  /** Aborted when the year closes. */
  #backgroundTasks = new AbortController();
  readonly #forwardedSaves = new Listeners<ForwardedSave>();
  readonly #changes = new Listeners<DatedTables>();

  constructor(host: NativeHost, options: ControllerOptions = {}) {
    this.#host = host;
    this.#options = {
      retryDelaysMs: [1000, 3000],
      backgroundTasks: true,
      beatEveryMs: 8000,
      silentServiceMs: 10_000,
      beforeReplacing: async () => undefined,
      ...options,
    };
  }

  /** Tells what other devices have saved here; the answer ends that. */
  onForwardedSave(listener: (save: ForwardedSave) => void): () => void {
    return this.#forwardedSaves.add(listener);
  }

  /** Tells what others change in a year that is edited through the main device; the answer ends that. */
  onBooksChanged(listener: (news: DatedTables) => void): () => void {
    return this.#changes.add(listener);
  }

  async getEnvironment(): Promise<HostEnvironment> {
    const { platform, controlUrl, deviceLabel } = this.#host;
    return { platform, controlUrl, deviceLabel, build: await this.#host.build() };
  }

  /** Another account closes the open year first. */
  setSession({ token }: { token: string }): Promise<void> {
    return this.#exclusive(async () => {
      await this.#stopLedger();
      await this.#host.setSession(token);
    });
  }

  async renewSession({ token }: { token: string }): Promise<void> {
    await this.#host.setSession(token);
  }

  getDevice({ storeId }: { storeId: string }): Promise<StoreDevice | null> {
    return this.#host.getDevice(storeId);
  }

  registerDevice(device: { storeId: string; label: string; replace?: boolean }): Promise<StoreDevice> {
    return this.#exclusive(() => registerDevice(this.#host, device));
  }

  openLedger(opening: LedgerOpening): Promise<LedgerSession> {
    return this.#exclusive(() => this.#open(opening));
  }

  closeLedger(): Promise<void> {
    return this.#exclusive(() => this.#stopLedger());
  }

  backup(year: Year): Promise<BackupRecord> {
    return this.#exclusive(() => this.#takeBackup(year));
  }

  /** Replaces the year's books by a backup. The page opens the year afterwards. */
  restore({ storeId, ledgerId, backupId, pin = '' }: Restore): Promise<RestoreOutcome> {
    return this.#exclusive(async () => {
      const year = { storeId, ledgerId };
      report(this.#host, year, 'connecting');
      const authority = await readAuthority(this.#host, storeId, 'device');
      const primary = await isMainDevice(this.#host, storeId, authority);
      if (primary && authority.status !== 'active') {
        throw new Error(
          'A primary database cannot be replaced while it is preparing a transfer. Finish the transfer first.',
        );
      }
      const backup = await findBackup(
        this.#host,
        year,
        backupId,
        'The backup does not belong to this ledger',
      );
      // Whoever works in them isn't disturbed by somebody who may not.
      if (primary && (await this.#host.mayReplace?.(year, pin)) === false) {
        throw new Error('Restoring these books needs their admin PIN.');
      }
      if (primary) await renewLease(this.#host, storeId, authority.epoch);
      await this.#closeBeforeReplacing();
      const { epoch } = authority;
      return {
        isReplacedKept: await this.#host.prepare({ ...year, backup, epoch, primary, replace: true, pin }),
      };
    });
  }

  deviceAction({ storeId, action, body }: StoreAction): Promise<Authority> {
    return this.#exclusive(async () => {
      if (action === 'handoff-start') {
        return startTransfer(this.#host, storeId, body, authority => this.#leave(storeId, authority));
      }
      return becomeMainDevice({
        host: this.#host,
        storeId,
        action,
        body,
        retryDelaysMs: this.#options.retryDelaysMs,
        closeYears: () => this.#closeBeforeReplacing(),
      });
    });
  }

  resumeTransfer({ storeId }: { storeId: string }): Promise<Authority> {
    return this.#exclusive(() =>
      resumeTransfer(this.#host, storeId, authority => this.#leave(storeId, authority)),
    );
  }

  #exclusive<Result>(operation: () => Promise<Result>): Promise<Result> {
    return this.#operations.run(async () => {
      this.#isBusy = true;
      try {
        return await operation();
      } finally {
        this.#isBusy = false;
      }
    });
  }

  async #open({ storeId, ledgerId, mode, backupId }: LedgerOpening): Promise<LedgerSession> {
    const year = { storeId: requireIdentifier(storeId), ledgerId: requireIdentifier(ledgerId) };
    await this.#stopLedger();
    report(this.#host, year, 'connecting');
    const isOurs = (await ownAuthority(this.#host, storeId).catch(() => null)) !== null;
    const late = isOurs ? AbortSignal.timeout(this.#options.silentServiceMs) : undefined;
    let authority: Authority;
    try {
      // Removing a device ends the sign-ins that it uses, so a company must know this one's, whatever it opens. And a
      // computer that was replaced finds out here that it is another device by now.
      const isKnown = (await this.#host.getDevice(storeId)) !== null;
      authority = await readAuthority(this.#host, storeId, isKnown ? 'device' : 'account', late);
    } catch (error) {
      if ((mode === 'connected' && !isOurs) || !isServiceDown(error)) throw error;
      return this.#openOffline(year, error);
    }
    const device = await this.#host.getDevice(storeId);
    const isPrimary = device !== null && authority.primary_device_id === device.id;
    // A tab may remember another main device: whoever is it now has the books here.
    if (mode === 'connected' && !isPrimary) return this.#connect(year, authority);
    if (!device) throw new Error('Register this device before opening a local ledger');
    // A read-only copy would take the place of books that hold more than their last backup.
    if (isPrimary && authority.status !== 'active') {
      throw new Error(
        'Finish preparing the transfer before opening a read-only copy. Your primary data has been retained.',
      );
    }
    return isPrimary ? this.#openAsMainDevice(year, authority) : this.#openCopy(year, authority, backupId);
  }

  async #connect(year: Year, authority: Authority): Promise<LedgerSession> {
    const { primary_device_id, status, lease_valid } = authority;
    if (!primary_device_id || status !== 'active' || !lease_valid) {
      throw new Error('The primary device is not available. Open a read-only copy instead.');
    }
    const { api_base_url: apiBaseUrl, headers = {} } = await this.#host.connection(year);
    if (this.#options.backgroundTasks) {
      this.#backgroundTasks = new AbortController();
      // The main device opens the year once somebody asks for its changes.
      void hearChanges(this.#host, year, this.#backgroundTasks.signal, this.#changes.tell);
    }
    return { apiBaseUrl, headers, mode: 'connected_primary', ...year };
  }

  async #openAsMainDevice(year: Year, authority: Authority): Promise<LedgerSession> {
    await this.#prepareMainDevice(year, authority);
    const { lease_expires_at: leaseExpiresAt } = await renewLease(this.#host, year.storeId, authority.epoch);
    const session = await this.#start(year, authority, true);
    await tellEngine(this.#host, authorityHeard(authority));
    return { ...session, leaseExpiresAt };
  }

  async #openCopy(year: Year, authority: Authority, backupId?: string): Promise<LedgerSession> {
    const kept = backupId ? null : await findKeptBackup(this.#host, year, authority.epoch);
    const backup = kept ?? (await findBackup(this.#host, year, backupId));
    await this.#host.prepare({ ...year, backup, epoch: authority.epoch, primary: false, replace: false });
    const session = await this.#start(year, authority, false);
    return {
      ...session,
      ...(authority.lease_expires_at && { leaseExpiresAt: authority.lease_expires_at }),
      backupId: backup.id,
      ...(backup.captured_at && { backupCapturedAt: backup.captured_at }),
    };
  }

  /** The main device goes on without the network, on the copy that it has written itself. */
  async #openOffline(year: Year, unreachable: unknown): Promise<LedgerSession> {
    // With the service, the token is what shows whose books these are.
    if (!this.#host.hasAccount) throw new Error('Sign in to open these books.');
    const authority = await ownAuthority(this.#host, year.storeId);
    if (!authority) throw unreachable;
    try {
      return await this.#start(year, authority, true);
    } catch (error) {
      // A year that the service has made in April is listed here before it was ever opened.
      const isHere = await this.#host.keepsBooks?.(year, authority.epoch);
      throw isHere === false ? new Error(NOT_HERE_YET, { cause: error }) : error;
    }
  }

  /** Its books begin with the newest backup, whichever a tab has asked for: an older one takes a restore, and its PIN. */
  async #prepareMainDevice(year: Year, { epoch }: Authority): Promise<void> {
    // They are newer than any backup, and a service that has lost its backups gets the next one from them.
    if (await this.#host.keepsBooks?.(year, epoch)) return;
    const backup = await findBackup(this.#host, year);
    await this.#host.prepare({ ...year, backup, epoch, primary: true, replace: false });
  }

  async #start(year: Year, authority: RememberedAuthority, isPrimary: boolean): Promise<LedgerSession> {
    report(this.#host, year, 'starting');
    const { baseUrl, secret } = await this.#host.start({ ...year, authority, primary: isPrimary });
    this.#active = { ...year, epoch: authority.epoch };
    if (isPrimary && authority.status === 'active' && this.#options.backgroundTasks) {
      this.#startBackgroundTasks(this.#active);
    }
    const replacedBooks = await this.#host.replacedBooks?.(year);
    return {
      apiBaseUrl: baseUrl,
      headers: { [RUNTIME_SECRET_HEADER]: secret },
      mode: isPrimary ? 'managed_primary' : 'managed_readonly',
      ...year,
      ...(replacedBooks && { replacedBooks }),
    };
  }

  async #takeBackup(year: Year): Promise<BackupRecord> {
    report(this.#host, year, 'connecting');
    const authority = await readAuthority(this.#host, year.storeId, 'device');
    if (!(await isMainDevice(this.#host, year.storeId, authority))) {
      throw new Error('Only the primary device can create backups');
    }
    const isFinal = authority.status === 'frozen';
    if (!isFinal && authority.status !== 'active') {
      throw new Error('Wait for editing to finish stopping before taking the final backup');
    }
    if (!isFinal) await renewLease(this.#host, year.storeId, authority.epoch);
    const isOpen = this.#active?.storeId === year.storeId && this.#active.ledgerId === year.ledgerId;
    if (!isOpen) {
      await this.#stopLedger();
      await this.#prepareMainDevice(year, authority);
      await this.#start(year, authority, true);
    }
    if (isFinal) await freezeEngine(this.#host);
    return this.#host.upload(year, authority.epoch, isFinal);
  }

  #leave(storeId: string, authority: Authority): Promise<void> {
    return finishSourceTransfer(this.#host, storeId, authority, {
      freeze: async () => {
        if (this.#active?.storeId === storeId) await freezeEngine(this.#host);
      },
      backUp: ledgerId => this.#takeBackup({ storeId, ledgerId }),
      stop: () => this.#stopLedger(),
    });
  }

  async #closeBeforeReplacing(): Promise<void> {
    await this.#options.beforeReplacing();
    await this.#stopLedger();
  }

  async #stopLedger(): Promise<void> {
    this.#backgroundTasks.abort();
    if (this.#active) report(this.#host, this.#active, 'closing');
    await this.#host.stop();
    this.#active = null;
  }

  #startBackgroundTasks(year: ActiveYear): void {
    this.#backgroundTasks = new AbortController();
    const { signal: ended } = this.#backgroundTasks;
    const isLive = () => !ended.aborted;
    void keepBeating({
      host: this.#host,
      ...year,
      everyMs: this.#options.beatEveryMs,
      isLive,
      endEditing: async (authority, isReplaced) => {
        // A move can wait for the next beat, another main device can't.
        if (!isReplaced && this.#isBusy) return false;
        await this.#exclusive(async () => {
          if (!isLive()) return;
          if (!isReplaced && isMoving(authority)) await this.#leave(year.storeId, authority);
          else await freezeEngine(this.#host);
        });
        return true;
      },
    });
    void serveRelay(this.#host, year, ended, (job, result) => {
      const save = forwardedSave(year, job, result);
      if (save) this.#forwardedSaves.tell(save);
    });
  }
}

/** No answer, or one that says nothing about this device's rights. */
function isServiceDown(error: unknown): boolean {
  return error instanceof RequestFailure && (error.status === 0 || error.status >= 500);
}
