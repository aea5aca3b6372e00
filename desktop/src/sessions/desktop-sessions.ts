import type { BackupStatus } from '@zarvo/native-contract/backup-record';
import type { ForwardedSave, HostEnvironment, StoreDevice } from '@zarvo/native-contract/bridge';
import { MAIN_DEVICE_AT_WORK } from '@zarvo/native-contract/control/devices';
import type { DatedTables } from '@zarvo/native-contract/dated-tables';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { backUpBooks, readBackupStatus } from '@zarvo/native-contract/runtime';
import type { LedgerOpening } from '@zarvo/native-runtime/controller';
import { registerDevice } from '@zarvo/native-runtime/device-actions';
import { readEngineStatus } from '@zarvo/native-runtime/engine-calls';
import { type ChangePauses, hearChanges, passChangesOn } from '@zarvo/native-runtime/follow-changes';
import { forwardedSave } from '@zarvo/native-runtime/forwarded-save';
import type { Year } from '@zarvo/native-runtime/native-host';
import { type RelayPauses, serveRelay } from '@zarvo/native-runtime/serve-relay';
import {
  isMainDevice,
  readAuthority,
  requireIdentifier,
  tellClosing,
} from '@zarvo/native-runtime/store-calls';
import { findBackup } from '@zarvo/native-runtime/year-backups';
import { RequestFailure } from '@zarvo/service/request-failure';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { messageOf } from '@zarvo/values/message-of';
import { pause } from '@zarvo/values/pause';
import { isRecord } from '@zarvo/values/record';
import { systemFacts } from '../device-name';
import type { DesktopHost } from '../host/desktop-host';
import { AuthorityWatch } from './authority-watch';
import { OpenYears } from './open-years';
import { copyOf, isEdited, keyFor, type SessionEntry, settleAll, showsOtherBackup } from './session-entry';
import { StoreOperations } from './store-operations';

export interface DesktopSessionsOptions {
  /** A tab's year has opened, changed or, with null, closed. */
  onSessionChanged?(tabId: string, session: LedgerSession | null): void;
  /** Another device has saved something here, in the year of these tabs. */
  onForwardedSave?(save: ForwardedSave, tabIds: readonly string[]): void;
  /** Something has changed in the year of these tabs, on whichever device. */
  onBooksChanged?(news: DatedTables, tabIds: readonly string[]): void;
  /** The years of the tabs, once the shown one stands: others may edit these companies through this computer. */
  yearsOfTabs?(): readonly Year[];
  /** Failures of work that nobody waits for. */
  onBackgroundError?(error: unknown): void;
  /** Where this is false, nobody looks after the authority, and other devices aren't answered. */
  backgroundTasks?: boolean;
  checkEveryMs?: number;
  retryDelaysMs?: readonly number[];
  /** The pauses between tries to register a main device that is at work; together they are longer than a lease. */
  leasePausesMs?: readonly number[];
  relayPauses?: RelayPauses;
  changePauses?: ChangePauses;
}

export interface YearBackup extends Year {
  status?: BackupStatus;
  /** Why the engine couldn't tell the state of its backups. */
  error?: string;
}

export interface FailedBackup extends Year {
  error: string;
}

const AUTO_BACKUP_TIMEOUT_MS = 120_000;
const LEASE_PAUSES_MS: readonly number[] = Array(35).fill(2000);
/** How long the others may take to hear that Zarvo closes: its user doesn't wait longer. */
const CLOSING_TOLD_WITHIN_MS = 1000;
const SLOW_BACKUP = 'The backup takes longer than two minutes. The internet connection may be slow.';

/**
 * Keeps the years that the window's tabs have open. Whatever opens, closes or replaces books, or moves the main
 * device, runs one after another in a single queue; steps inside an operation never enter it again.
 */
export class DesktopSessions {
  readonly #host: DesktopHost;
  readonly #options: DesktopSessionsOptions;
  readonly #operations = new SerialQueue();
  readonly #years: OpenYears;
  readonly #watch: AuthorityWatch;
  readonly #stores: StoreOperations;
  /** The year of each company that was edited here last, also once its engine has ended. */
  readonly #lastEdited = new Map<string, Year>();
  readonly #joined = new WeakSet<SessionEntry>();
  readonly #checkEveryMs: number;
  #engineLostAt = Number.NEGATIVE_INFINITY;
  #token = '';
  #isStopped = false;

  constructor(host: DesktopHost, options: DesktopSessionsOptions = {}) {
    this.#host = host;
    this.#options = options;
    this.#years = new OpenYears((tabId, session) => {
      try {
        options.onSessionChanged?.(tabId, session);
      } catch (error) {
        options.onBackgroundError?.(error);
      }
    });
    const { retryDelaysMs, checkEveryMs = 8000 } = options;
    this.#checkEveryMs = checkEveryMs;
    this.#stores = new StoreOperations(host, this.#years, retryDelaysMs ? { retryDelaysMs } : {});
    this.#watch = new AuthorityWatch({
      host,
      years: this.#years,
      everyMs: this.#checkEveryMs,
      known: () => {
        const ofTabs = (options.yearsOfTabs?.() ?? []).map(year => [year.storeId, year] as const);
        return [...new Map([...ofTabs.reverse(), ...this.#lastEdited]).values()];
      },
      changed: storeId =>
        this.#operations.run(async () => {
          if (!this.#isStopped) await this.#stores.meetAuthorityChange(storeId);
        }),
      unhealthy: entry =>
        this.#operations.run(async () => {
          if (this.#years.isCurrent(entry)) await this.#years.stop([entry]);
        }),
      missing: year => this.#operations.run(() => this.#openForOthers(year)),
      failed: error => options.onBackgroundError?.(error),
    });
    this.#startWatch();
  }

  async getEnvironment(): Promise<HostEnvironment> {
    const [deviceLabel, build] = await Promise.all([this.#host.label(), this.#host.build()]);
    const { platform, controlUrl } = this.#host;
    return { platform, controlUrl, deviceLabel, build, system: systemFacts() };
  }

  getSession(tabId: string): LedgerSession | null {
    const entry = this.#years.ofTab(tabId);
    return entry ? copyOf(entry.session) : null;
  }

  /** The tab's year for printing and saving what it shows. */
  requireBooks(tabId: string): LedgerSession {
    const entry = this.#years.ofTab(tabId);
    if (!entry || entry.isRetiring) throw new Error('This tab has no available ledger');
    return copyOf(entry.session);
  }

  openLedger(tabId: string, asked: LedgerOpening): Promise<LedgerSession> {
    return this.#operations.run(async () => {
      if (this.#isStopped) throw new Error('The application is closing');
      await this.#stores.closeUnfinished();
      const input = await this.#settled(asked);
      const known = await this.#usableEntry(keyFor(input));
      const isOther = known && showsOtherBackup(known, input);
      const entry = isOther ? await this.#replace(known, input) : (known ?? (await this.#open(input)));
      try {
        if (this.#years.ofTab(tabId) !== entry) await this.#years.detach(tabId);
      } catch (error) {
        if (!known) await this.#years.stop([entry]);
        throw error;
      }
      this.#years.bind(tabId, entry);
      this.#joinOthers(entry);
      return copyOf(entry.session);
    });
  }

  /** Gives a tab the year of another one. */
  attachSession(tabId: string, sourceTabId: string): Promise<LedgerSession> {
    return this.#operations.run(async () => {
      const entry = this.#years.ofTab(sourceTabId);
      if (!entry || entry.isRetiring) throw new Error('The source tab has no available ledger');
      if (this.#years.ofTab(tabId) !== entry) await this.#years.detach(tabId);
      this.#years.bind(tabId, entry);
      return copyOf(entry.session);
    });
  }

  closeLedger(tabId: string): Promise<void> {
    return this.#operations.run(() => this.#years.detach(tabId));
  }

  /** Signs an account in. Where it is another one than before, every year is stopped first. */
  setSession({ token }: { token: string }): Promise<void> {
    return this.#operations.run(async () => {
      if (typeof token !== 'string') throw new Error('Invalid account session');
      if (token === this.#token) return;
      await this.#stores.closeUnfinished();
      await this.#years.stop(this.#years.all);
      this.#lastEdited.clear();
      this.#host.setSession(token);
      this.#token = token;
    });
  }

  /** The same account under a new token: open years go on. */
  renewSession({ token }: { token: string }): Promise<void> {
    return this.#operations.run(async () => {
      if (typeof token !== 'string' || !token) throw new Error('Invalid account session');
      this.#host.setSession(token);
      this.#token = token;
      for (const entry of this.#years.all) {
        const { session } = entry;
        if (!session.headers.Authorization) continue;
        const headers = { ...session.headers, Authorization: `Bearer ${token}` };
        this.#years.change(entry, { ...session, headers });
      }
      // Engines that heard of an ended sign-in save nothing until they hear of the new one.
      this.#watch.check();
      // The companies of the open years must know the new sign-in as this computer's: removing a device ends those that
      // it uses.
      const stores = new Set(this.#years.all.map(({ session }) => session.storeId));
      await Promise.allSettled([...stores].map(store => readAuthority(this.#host, store, 'device')));
    });
  }

  /** Answers a page's call of any other method of its host. */
  async call(tabId: string, method: string, input: unknown): Promise<unknown> {
    const answer = Object.hasOwn(this.#calls, method) ? this.#calls[method] : undefined;
    if (!answer) throw new Error('Unsupported native method');
    return answer(isRecord(input) ? input : {}, tabId);
  }

  /** How far the backups of every year are that this computer edits. */
  backups(): Promise<YearBackup[]> {
    const edited = this.#years.edited.filter(({ isRetiring }) => !isRetiring);
    return Promise.all(
      edited.map(async ({ host, session: { storeId, ledgerId } }) => {
        try {
          return { storeId, ledgerId, status: await host.local<BackupStatus>(readBackupStatus.path) };
        } catch (error) {
          return { storeId, ledgerId, error: messageOf(error) };
        }
      }),
    );
  }

  /** Backs years up at once and answers those that failed. One that isn't edited here any more needs none. */
  async backUp(years: Year[]): Promise<FailedBackup[]> {
    const { method, path } = backUpBooks;
    const begunAt = performance.now();
    const outcomes = await Promise.all(
      years.map(async ({ storeId, ledgerId }) => {
        const entry = this.#years.find(keyFor({ storeId, ledgerId, mode: 'local' }));
        if (!entry || !isEdited(entry)) return [];
        try {
          await entry.host.local(path, {
            method,
            body: { kind: 'auto' },
            timeoutMs: AUTO_BACKUP_TIMEOUT_MS,
          });
          return [];
        } catch (error) {
          const isLate = performance.now() - begunAt >= AUTO_BACKUP_TIMEOUT_MS;
          return [{ storeId, ledgerId, error: isLate ? SLOW_BACKUP : messageOf(error) }];
        }
      }),
    );
    return outcomes.flat();
  }

  shutdown(): Promise<void> {
    return this.#operations.run(async () => {
      this.#isStopped = true;
      this.#watch.stop();
      const edited = new Map(this.#years.edited.map(({ session, epoch }) => [session.storeId, epoch]));
      try {
        const stopping = this.#years.stop(this.#years.all);
        // From here on this computer asks for no more requests of others, by which it would seem to be there again.
        await settleAll([stopping, this.#stores.closeUnfinished(), this.#tellClosing(edited)]);
      } catch (error) {
        this.#isStopped = false;
        this.#startWatch();
        throw error;
      }
    });
  }

  /** Tells other computers that this one closes. Where that fails, they learn it from the lease. */
  async #tellClosing(edited: Map<string, number | null>): Promise<void> {
    const isLate = AbortSignal.timeout(CLOSING_TOLD_WITHIN_MS);
    await Promise.allSettled(
      [...edited].map(([store, epoch]) => tellClosing(this.#host, store, epoch ?? 0, isLate)),
    );
  }

  readonly #calls: Record<string, (input: Record<string, unknown>, tabId: string) => Promise<unknown>> = {
    getDevice: input => this.#operate(() => this.#host.getDevice(requireIdentifier(input.storeId))),
    registerDevice: ({ storeId, label, replace }) =>
      this.#registerDevice({
        storeId: requireIdentifier(storeId),
        label: typeof label === 'string' ? label : '',
        replace: replace === true,
      }),
    deviceAction: ({ storeId, action, body }) =>
      this.#operate(() =>
        this.#stores.deviceAction({
          storeId: requireIdentifier(storeId),
          action: String(action),
          body: isRecord(body) ? body : {},
        }),
      ),
    resumeTransfer: ({ storeId }) =>
      this.#operate(() => this.#stores.resumeTransfer(requireIdentifier(storeId))),
    backup: input => this.#operate(() => this.#stores.backUp(requireYear(input))),
    restore: input =>
      this.#operate(() =>
        this.#stores.restore({
          ...requireYear(input),
          backupId: requireIdentifier(input.backupId),
          pin: typedPin(input),
        }),
      ),
    mayRestore: input => this.#host.mayReplace(requireYear(input), typedPin(input)),
  };

  /** Registers this computer. A main device that has lost its identity waits for the end of the lease that it had. */
  async #registerDevice(device: Parameters<typeof registerDevice>[1]): Promise<StoreDevice> {
    for (const pauseMs of this.#options.leasePausesMs ?? LEASE_PAUSES_MS) {
      try {
        return await this.#operate(() => registerDevice(this.#host, device));
      } catch (error) {
        if (!(error instanceof RequestFailure && error.reason === MAIN_DEVICE_AT_WORK)) throw error;
      }
      await pause(pauseMs);
    }
    // After that time the main device is at work: so this is another computer, with a copy of its folder.
    return this.#operate(() => registerDevice(this.#host, { ...device, replace: true }));
  }

  #operate<Result>(operation: () => Promise<Result>): Promise<Result> {
    return this.#operations.run(async () => {
      await this.#stores.closeUnfinished();
      return operation();
    });
  }

  /** Has a tab that remembers another main device share the books that are edited here by now. */
  async #settled(asked: LedgerOpening): Promise<LedgerOpening> {
    if (asked.mode === 'local') return asked;
    const here: LedgerOpening = { ...asked, mode: 'local' };
    const own = this.#years.find(keyFor(here));
    if (!own || !isEdited(own)) return asked;
    const { storeId } = asked;
    // Another device may have taken over a moment ago.
    const authority = await readAuthority(this.#host, storeId, 'device').catch(() => null);
    return !authority || (await isMainDevice(this.#host, storeId, authority)) ? here : asked;
  }

  /**
   * Finds a year that is open and can be used; none when it must be opened. One that is retiring makes way once no move
   * needs it.
   */
  async #usableEntry(key: string): Promise<SessionEntry | undefined> {
    const entry = this.#years.find(key);
    if (!entry) return undefined;
    if (entry.isRetiring) {
      const authority = await readAuthority(this.#host, entry.session.storeId, 'device').catch(() => null);
      if (!authority || ['pending', 'frozen'].includes(authority.status)) {
        throw new Error('This business is stopping editing or preparing a transfer');
      }
    } else if (entry.session.mode === 'connected_primary' || entry.host.backend) {
      return entry;
    }
    // The year's engine runs no more, also where it has ended by itself.
    await this.#years.stop([entry]);
    return undefined;
  }

  async #open(input: LedgerOpening): Promise<SessionEntry> {
    const { host, controller, settled } = this.#stores.begin();
    try {
      const session = await controller.openLedger(input);
      const isMain = session.mode === 'managed_primary';
      const retirement = new AbortController();
      const entry = {
        key: keyFor({ ...input, mode: session.mode === 'connected_primary' ? 'connected' : 'local' }),
        session,
        host,
        controller,
        tabs: new Set<string>(),
        epoch: isMain ? (await readEngineStatus(host)).epoch : null,
        retirement,
        get isRetiring() {
          return retirement.signal.aborted;
        },
      };
      this.#years.add(entry);
      const { storeId, ledgerId } = session;
      if (isMain) this.#lastEdited.set(storeId, { storeId, ledgerId });
      settled();
      if (session.mode !== 'connected_primary') void this.#followEngine(entry);
      return entry;
    } catch (error) {
      // A year that doesn't close is tried again before the next operation.
      await controller.closeLedger().then(settled, () => undefined);
      throw error;
    }
  }

  /**
   * Has the tabs of an engine that ends by itself open their year again, so that nobody waits for the next look at it.
   */
  async #followEngine(entry: SessionEntry): Promise<void> {
    await entry.host.engineEnded();
    if (entry.isRetiring) return;
    // An engine that ends again and again would keep the computer busy.
    const isOften = performance.now() - this.#engineLostAt < this.#checkEveryMs;
    this.#engineLostAt = performance.now();
    if (isOften) return;
    await this.#operations
      .run(async () => {
        if (this.#years.isCurrent(entry)) await this.#years.stop([entry]);
      })
      .catch(error => this.#options.onBackgroundError?.(error));
  }

  /** Opens a year for other computers: whoever works there needs nobody at this one to open it. */
  async #openForOthers(year: Year): Promise<void> {
    const opening: LedgerOpening = { ...year, mode: 'local' };
    if (this.#isStopped || this.#years.find(keyFor(opening))) return;
    await this.#stores.closeUnfinished();
    const entry = await this.#open(opening);
    if (isEdited(entry)) this.#joinOthers(entry);
    else await this.#years.stop([entry]);
  }

  /** Puts another backup in the place of the one shown, in all tabs that show it. */
  async #replace(shown: SessionEntry, opening: LedgerOpening): Promise<SessionEntry> {
    // A backup that can't be had leaves what is there.
    await findBackup(this.#host, shown.session, opening.backupId);
    await shown.controller.closeLedger();
    try {
      const entry = await this.#open(opening);
      for (const tabId of shown.tabs) this.#years.bind(tabId, entry);
      return entry;
    } catch (error) {
      await this.#years.stop([shown]);
      throw error;
    }
  }

  /**
   * From its first tab on, a year hears what other devices change. One that is edited here tells them, too, and answers
   * their requests.
   */
  #joinOthers(entry: SessionEntry): void {
    const { backgroundTasks = true, relayPauses, changePauses, ...told } = this.#options;
    const { epoch, host, session, retirement } = entry;
    if (!backgroundTasks || session.mode === 'managed_readonly' || this.#joined.has(entry)) return;
    this.#joined.add(entry);
    const { storeId, ledgerId } = session;
    const failed = (error: unknown) => told.onBackgroundError?.(error);
    const changed = (news: DatedTables) => told.onBooksChanged?.(news, [...entry.tabs]);
    if (epoch === null) {
      hearChanges(host, { storeId, ledgerId }, retirement.signal, changed, changePauses).catch(failed);
      return;
    }
    const year = { storeId, ledgerId, epoch };
    passChangesOn(host, year, retirement.signal, changed, changePauses).catch(failed);
    const answered = (job: RelayJob, result: RelayResult) => {
      const save = forwardedSave(year, job, result);
      if (save) told.onForwardedSave?.(save, [...entry.tabs]);
    };
    serveRelay(host, year, retirement.signal, answered, relayPauses).catch(failed);
  }

  #startWatch(): void {
    if (this.#options.backgroundTasks ?? true) this.#watch.start();
  }
}

function requireYear({ storeId, ledgerId }: Record<string, unknown>): Year {
  return { storeId: requireIdentifier(storeId), ledgerId: requireIdentifier(ledgerId) };
}

function typedPin({ pin }: Record<string, unknown>): string {
  return typeof pin === 'string' ? pin : '';
}
