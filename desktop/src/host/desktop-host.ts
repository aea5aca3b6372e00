/*
 * Connects the controller with this computer's books, its engine processes and the control
 * service. A year is first prepared, which leaves a database and an installation record in its
 * folder, and is then started only if that record agrees with the epoch and role asked for. Calls
 * to the books go to the engine of this host, calls to the service go through the shared control
 * client, and a refused device secret is renewed on the way. Forks share the vault, the session
 * and the map of running folders, while the engine and the connected address belong to one host.
 * Device identities must be read before any of them is written.
 */
import { randomUUID } from 'node:crypto';
import { dirname, join } from 'node:path';
import type { RememberedAuthority } from '@zarvo/native-contract/authority';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { StoreDevice } from '@zarvo/native-contract/bridge';
import type { NativeBuild } from '@zarvo/native-contract/build-record';
import { DEVICE_UNKNOWN, type NewDevice, registerDevice } from '@zarvo/native-contract/control/devices';
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { fillPath } from '@zarvo/native-contract/request-address';
import { backUpBooks } from '@zarvo/native-contract/runtime';
import type { EngineProcess } from '@zarvo/native-runtime/engine-process';
import { launchEngine } from '@zarvo/native-runtime/launch-engine';
import type {
  ControlCall,
  ControlConnection,
  EngineCall,
  EngineStart,
  NativeHost,
  RunningEngine,
  Year,
  YearPreparation,
} from '@zarvo/native-runtime/native-host';
import { withOneShotFile } from '@zarvo/native-runtime/one-shot-file';
import { requireIdentifier } from '@zarvo/native-runtime/store-calls';
import { RequestFailure } from '@zarvo/service/request-failure';
import type { DeviceCredential } from './device-vault';
import {
  hasBooks,
  matchesBackup,
  readInstallation,
  replacedBooksIn,
  requireWholeRecord,
  writeInstallation,
} from './installed-year';
import { renewMainDevice, renewRefusedDevice } from './renew-main-device';
import { replay } from './replay';
import { askInstaller, runInstaller } from './run-installer';
import { type DesktopHostOptions, HostSharedState, type PrintRelayed } from './shared-state';

/**
 * Ten minutes, for a call that lasts until the engine has finished the backup.
 */
const BACKUP_TIMEOUT_MS = 600_000;

/** Only the user can have such books replaced, since they may be newer than any backup. */
const UNKNOWN_BOOKS =
  "The record of this year's books is damaged. Restore the latest backup in Devices and backups: the books as they are now become a restore point too.";

const LOST_BOOKS = 'Restore a verified backup before starting this financial year';

/** What the controller needs of this computer. A host runs at most one engine; all of them share the rest. */
export class DesktopHost implements NativeHost {
  readonly platform = 'desktop';
  /**
   * Shared by reference with every fork, so a token, listener or device set through one host holds
   * for all of them.
   */
  readonly #shared: HostSharedState;
  /**
   * Set as soon as the process has started, not when it is ready, and emptied by #clear, whether
   * the engine was stopped or ended by itself.
   */
  #engine: EngineProcess | null = null;
  #connectedBase: string | null = null;

  constructor(options: DesktopHostOptions | HostSharedState) {
    // Shared state that is passed in is used as it is, which is how fork works. Plain options make
    // a new one that knows nothing of the engines of other hosts.
    this.#shared = options instanceof HostSharedState ? options : new HostSharedState(options);
  }

  get root(): string {
    return this.#shared.root;
  }

  get controlUrl(): string {
    return this.#shared.control.origin;
  }

  get deviceLabel(): string {
    return this.#shared.label;
  }

  get hasAccount(): boolean {
    return this.#shared.control.token !== '';
  }

  /** Where the pages of a connected session come from; null for any other. */
  get connectedBase(): string | null {
    return this.#connectedBase;
  }

  /** The engine that this host runs. */
  get backend(): RunningEngine | null {
    return this.#engine?.engine ?? null;
  }

  /** Settles when the engine ends, for whatever reason; at once where none runs. */
  async engineEnded(): Promise<void> {
    await this.#engine?.ended;
  }

  setProgressListener(listener: (progress: OperationProgress) => void): void {
    this.#shared.onProgress = listener;
  }

  progress(progress: OperationProgress): void {
    this.#shared.onProgress?.(progress);
  }

  /** Bills of other devices are printed by the window, which opens later. */
  setRelayedPrinter(print: PrintRelayed, failedLate: (error: unknown) => void = console.error): void {
    this.#shared.printRelayed = print;
    this.#shared.onLatePrintFailure = failedLate;
  }

  printFailedLate(error: unknown): void {
    this.#shared.onLatePrintFailure?.(error);
  }

  fork(): DesktopHost {
    return new DesktopHost(this.#shared);
  }

  /** Reads this computer's device identities; whatever needs them waits for it, and fails as it does. */
  init(): Promise<void> {
    return this.#shared.init();
  }

  /** Why this computer has to be set up anew; empty when it hasn't. */
  get identityProblem(): string {
    return this.#shared.vault.problem;
  }

  /** The name of this computer, once it has been worked out. */
  async label(): Promise<string> {
    await this.#shared.name();
    return this.#shared.label;
  }

  setSession(token: string): void {
    this.#shared.control.token = token;
  }

  async getDevice(storeId: string): Promise<StoreDevice | null> {
    const credential = await this.#shared.credential(storeId);
    // Only id and label are passed on, so the secret does not leave the host with this answer.
    return credential && { id: credential.id, label: credential.label };
  }

  async registerDevice(storeId: string, label: string, replace: boolean): Promise<StoreDevice> {
    // The vault has to be read first. Registering with an unread vault would find no known device,
    // and saving would then overwrite the identities of the other stores.
    await this.init();
    const route = fillPath(registerDevice.path, { store: requireIdentifier(storeId) });
    // The vault runs registrations one after another, so two calls at once make one device: the
    // second finds the credential of the first. Without replace, renewing this computer as main
    // device is tried before a new one is requested.
    const { id, label: given } = await this.#shared.vault.register(
      storeId,
      () => replace,
      async () =>
        (!replace && (await renewMainDevice(this, storeId))) ||
        this.control<NewDevice>(route, { method: registerDevice.method, body: { label } }),
    );
    return { id, label: given };
  }

  async control<Answer>(route: string, call: ControlCall = {}): Promise<Answer> {
    const { control } = this.#shared;
    const { deviceStore } = call;
    // Read before sending, so that a refusal can be tied to the secret held at that time.
    const credential = deviceStore ? await this.#shared.credential(deviceStore) : null;
    try {
      return await control.send(route, call);
    } catch (error) {
      const isUnknown = error instanceof RequestFailure && error.reason === DEVICE_UNKNOWN;
      if (!isUnknown || !deviceStore || !credential) throw error;
      await this.#renewRefused(deviceStore, credential, error);
      // The second attempt is outside the try block. If it is refused too, the error goes to the
      // caller and there is no endless renewal.
      return control.send(route, call);
    }
  }

  /** Gets a new secret where the service refuses the one that this computer has. */
  async #renewRefused(storeId: string, refused: DeviceCredential, refusal: RequestFailure): Promise<void> {
    let outdated: EngineProcess[] = [];
    // Several calls may be refused with the same old secret. The first to get its turn renews it;
    // for the next one the known secret differs from the refused one, so it returns at once and
    // asks for nothing.
    await this.#shared.vault.register(
      storeId,
      known => known.secret === refused.secret,
      async () => {
        const { refusedUnderLease } = this.#shared;
        const renewed = await renewRefusedDevice(this, storeId, refused, refusedUnderLease);
        // Throwing the first refusal leaves the known credential in place and lets the caller see
        // why the service said no.
        if (!renewed) throw refusal;
        refusedUnderLease.delete(storeId);
        const company = join(this.booksFolder, storeId);
        // An engine's folder lies directly in that of its store, so the parent folder tells which
        // engines belong here. They are stopped only after the new secret has been saved, and one
        // that fails to stop does not undo the renewal.
        outdated = [...this.#shared.running.values()].filter(({ folder }) => dirname(folder) === company);
        return renewed;
      },
    );
    // These engines work with the old secret. Their tabs open the years again.
    await Promise.allSettled(outdated.map(engine => engine.stop()));
  }

  rememberAuthority(storeId: string, authority: RememberedAuthority): Promise<void> {
    return this.#shared.authorities.write(storeId, authority);
  }

  rememberedAuthority(storeId: string): Promise<RememberedAuthority | null> {
    return this.#shared.authorities.read(storeId);
  }

  /** The folder that has one for each company, and in it one for each of its years. */
  get booksFolder(): string {
    return join(this.root, 'data');
  }

  directory({ storeId, ledgerId }: Year): string {
    // Both ids become folder names and are checked for that. The resulting path is also the key in
    // the map of running engines, so a year's folder must be worked out here and nowhere else.
    return join(this.booksFolder, requireIdentifier(storeId), requireIdentifier(ledgerId));
  }

  async keepsBooks(year: Year, epoch: number): Promise<boolean> {
    const folder = this.directory(year);
    const installed = await readInstallation(folder);
    // A damaged record gives no proof of epoch or role, so it counts here like a missing one.
    if (installed === 'damaged' || installed === null) return false;
    return installed.writable && installed.epoch === epoch && (await hasBooks(folder));
  }

  /**
   * Asks whether who typed this PIN may replace the books. Wrong ones are slowed down here: the process that looks into
   * the books lives for one of them.
   */
  async mayReplace(year: Year, pin: string): Promise<boolean> {
    const folder = this.directory(year);
    // Without books there is nothing to protect, so no PIN is asked for and no process is started.
    if (!(await hasBooks(folder))) return true;
    const { program, pinTries } = this.#shared;
    // The try is entered before the installer is asked, so one whose process fails has been
    // counted as well. A call without a PIN neither counts as a try nor clears earlier ones.
    if (pin) pinTries.begin(new Date());
    const mayReplace = await askInstaller(program, folder, pin);
    if (pin && mayReplace) pinTries.succeeded();
    return mayReplace;
  }

  /**
   * Answers false when the installer was not needed, because the books stay or only their record
   * changes; otherwise the installer's answer is returned. The checks go from cheap to costly, and
   * nothing in the folder is changed before all refusals that need no service have been made.
   */
  async prepare({ backup, epoch, primary, replace, pin, ...year }: YearPreparation): Promise<boolean> {
    const folder = this.directory(year);
    // Comes first, even for a replacement: an open engine would otherwise lose its database while
    // it works on it.
    if (this.#shared.running.has(folder)) throw new Error('Close the ledger before replacing its database');
    const record = await readInstallation(folder);
    const isUnknown = record === 'damaged';
    // A read-only copy may go on from a damaged record, since it is simply fetched again. The main
    // device needs the user's decision.
    if (isUnknown && primary && !replace) throw new Error(UNKNOWN_BOOKS);
    const installed = isUnknown ? null : record;
    const isSameBackup = installed?.backupId === backup.id;
    // Current means the same epoch and the same role. A read-only copy must also come from the
    // same backup: at epoch 1 with an older backup id it is current but still replaced.
    const isCurrent = installed?.epoch === epoch && installed.writable === primary;
    // Books that are current stay. The main device's own copy is newer than any backup of it.
    if (!replace && isCurrent && (primary || isSameBackup)) return false;
    // Only a record that is missing leads here. A damaged one has been handled above, and a
    // readable one shows that the folder was installed.
    if (!replace && primary && record === null && (await this.#hadBooks(year, backup))) {
      throw new Error(LOST_BOOKS);
    }

    // Checked only once the backup is really needed, so books that stay do not depend on its
    // record being complete.
    requireWholeRecord(backup);
    this.progress({ ...year, phase: 'checking' });
    // The final backup of a planned move has everything that there was.
    const isWhole = !replace && backup.kind === 'final' && backup.epoch === epoch - 1;
    // The id of the books is new each time, even when only the record is rewritten. The time of
    // loss is the backup's, since work saved after it may be missing.
    const installation = {
      backupId: backup.id,
      epoch,
      writable: primary,
      books: randomUUID(),
      ...(!isWhole && { lostAfter: backup.captured_at }),
    };
    const mayTakeOver = !replace && primary && installed?.writable === false && isSameBackup;
    // The copy already is this backup, so making it writable takes no more than a new record. If a
    // size or hash differs, the installer does the work instead.
    if (mayTakeOver && (await matchesBackup(folder, backup))) {
      await writeInstallation(folder, installation);
      return false;
    }
    // Required only from here on, because the ways out above do not need the control service.
    const credential = await this.#requireCredential(year.storeId, 'Register this device first');
    // Books that are current or of unknown origin may hold work that no backup has, so a restore
    // keeps them aside. Without replace this stays false.
    const preserve = replace && primary && (isCurrent || isUnknown);
    const config = {
      ...this.#access(year, credential, folder),
      backup_id: backup.id,
      root: backup.root,
      installation,
      preserve,
      epoch,
      restored_from: preserve,
      needs_pin: replace && primary,
    };
    const { program } = this.#shared;
    // The config contains the device secret, so it goes into a file that lasts no longer than the
    // installer's run. The secret is also passed on its own, so that it can be taken out of the
    // error text.
    return withOneShotFile(this.root, 'install', config, file =>
      runInstaller({
        ...{ program, configFile: file, year, pin, deviceSecret: credential.secret },
        progress: progress => this.progress(progress),
      }),
    );
  }

  /**
   * Whether this computer wrote a year that it no longer has. It may have saved more than its last backup holds, so no
   * backup takes that place without a word.
   */
  async #hadBooks(year: Year, { device, kind }: BackupRecord): Promise<boolean> {
    if (kind === 'seed' || (await hasBooks(this.directory(year)))) return false;
    // The backup names the device that made it. If that is this computer, it was the one writing
    // the year, and its books should have been here. A computer without a credential matches no
    // backup.
    return (await this.#shared.credential(year.storeId))?.id === device;
  }

  replacedBooks(year: Year): Promise<string | null> {
    return replacedBooksIn(this.directory(year));
  }

  build(): Promise<NativeBuild | null> {
    return this.#shared.program.build();
  }

  async start({ authority: { epoch }, primary, ...year }: EngineStart): Promise<RunningEngine> {
    if (this.#engine) throw new Error('A ledger is already running');
    const credential = await this.#requireCredential(year.storeId, 'Device is not registered');
    const folder = this.directory(year);
    // Has to pass before the launch: an engine started with the wrong epoch or role would work on
    // books that it has no right to.
    await this.#requireStartable(folder, epoch, primary);
    try {
      const { engine } = await launchEngine({
        program: this.#shared.program,
        waits: this.#shared.waits,
        root: this.root,
        access: this.#access(year, credential, folder),
        epoch,
        writable: primary,
        lifting: (receivedBytes, totalBytes) =>
          this.progress({ ...year, phase: 'lifting', receivedBytes, totalBytes }),
        // Entered before the engine is ready, so that other hosts are refused meanwhile and the
        // catch below can find a process that never became ready. The handler on its end covers an
        // engine that dies by itself.
        onStarted: process => {
          this.#engine = process;
          this.#shared.running.set(folder, process);
          void process.ended.then(() => this.#clear(process));
        },
      });
      return engine;
    } catch (error) {
      // Without this a failed start would leave the process running and the year taken, and every
      // later attempt would be refused. If no process was started, it does nothing.
      await this.stop();
      throw error;
    }
  }

  async local<Answer>(route: string, call?: EngineCall): Promise<Answer> {
    if (!this.#engine) throw new Error('No ledger is open');
    return this.#engine.request(route, call);
  }

  async stop(): Promise<void> {
    this.#connectedBase = null;
    // Held in a variable because the handler on the engine's end may empty the field during the
    // wait. Clearing again afterwards makes sure that the year is free when this returns.
    const engine = this.#engine;
    if (!engine) return;
    await engine.stop();
    this.#clear(engine);
  }

  async upload(year: Year, _epoch: number, final: boolean): Promise<BackupRecord> {
    // With no engine the folder is undefined and differs from any path, so a closed year and
    // another open year are refused alike.
    if (this.#engine?.folder !== this.directory(year)) {
      throw new Error('Open this financial year on the primary device to back it up');
    }
    const { method, path } = backUpBooks;
    // A final backup of epoch 1 is what prepare accepts as complete for epoch 2; a manual one
    // always leaves a time of loss.
    const body = { kind: final ? 'final' : 'manual' };
    return this.local(path, { method, body, timeoutMs: BACKUP_TIMEOUT_MS });
  }

  async connection({ storeId, ledgerId }: Year): Promise<ControlConnection> {
    const { control } = this.#shared;
    if (!control.token) throw new Error('Sign in first');
    const path = `stores/${requireIdentifier(storeId)}/live/${requireIdentifier(ledgerId)}`;
    // Kept until stop, which clears it even where no engine runs. It is the same address that the
    // caller gets.
    this.#connectedBase = `${this.controlUrl}/api/control/${path}`;
    return { api_base_url: this.#connectedBase, headers: control.accountHeaders() };
  }

  relay(job: RelayJob): Promise<RelayResult> {
    return replay(this.backend, job);
  }

  async printSilently(route: string, printer: string): Promise<void> {
    const print = this.#shared.printRelayed;
    // The printer is set by the window, so a job that comes before that fails here instead of
    // waiting.
    if (!print) throw new Error('its window is still opening');
    await print(this.backend, route, printer);
  }

  async #requireCredential(storeId: string, otherwise: string): Promise<DeviceCredential> {
    const credential = await this.#shared.credential(storeId);
    if (!credential) throw new Error(otherwise);
    return credential;
  }

  /** What an engine and its installer need to reach the control service by themselves. */
  #access({ storeId, ledgerId }: Year, { id, secret }: DeviceCredential, folder: string) {
    return {
      control_url: this.controlUrl,
      store_id: storeId,
      ledger_id: ledgerId,
      device_id: id,
      device_secret: secret,
      data_dir: folder,
    };
  }

  async #requireStartable(folder: string, epoch: number, primary: boolean): Promise<void> {
    if (this.#shared.running.has(folder)) throw new Error('This financial year is already running');
    if (!(await hasBooks(folder))) {
      throw new Error(LOST_BOOKS);
    }
    const installed = await readInstallation(folder);
    // A missing record has no epoch and fails this comparison as well, so books without a record
    // do not start.
    if (installed === 'damaged' || installed?.epoch !== epoch || installed.writable !== primary) {
      throw new Error('Ledger installation does not match current authority');
    }
  }

  #clear(engine: EngineProcess): void {
    // Runs twice for an engine that is stopped, once from its end and once from stop. Comparing
    // the process itself keeps a late call from removing a newer engine of the same folder.
    if (this.#shared.running.get(engine.folder) === engine) this.#shared.running.delete(engine.folder);
    if (this.#engine === engine) this.#engine = null;
  }
}
