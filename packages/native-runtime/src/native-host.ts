import type { RememberedAuthority } from '@zarvo/native-contract/authority';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { StoreDevice } from '@zarvo/native-contract/bridge';
import type { NativeBuild } from '@zarvo/native-contract/build-record';
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';

/** One financial year of one store. */
export interface Year {
  storeId: string;
  ledgerId: string;
}

interface HostCall {
  method?: string;
  body?: unknown;
}

export interface ControlCall extends HostCall {
  /** The store that this device calls as one of its own; without it the call carries the account alone. */
  deviceStore?: string;
  /** For a large answer over a slow line: how long nothing of it may come, in place of the usual limit for all of it. */
  quietMs?: number;
  signal?: AbortSignal;
}

export interface EngineCall extends HostCall {
  timeoutMs?: number;
}

/** How to reach the engine of an open year. */
export interface RunningEngine {
  baseUrl: string;
  secret: string;
}

/** How to reach a year through the store's main device. */
export interface ControlConnection {
  api_base_url: string;
  headers?: Record<string, string>;
}

/** What a year's folder says about the copy in it. */
export interface Installation {
  backupId: string;
  /** The authority epoch that the copy belongs to. */
  epoch: number;
  /** The main device's copy. */
  writable: boolean;
  /** Names these books, whatever is saved in them from now on. Absent in records of earlier versions. */
  books?: string;
  /** What was saved after this time in the books before them is missing. Absent where nothing is. */
  lostAfter?: string;
}

export interface YearPreparation extends Year {
  backup: BackupRecord;
  epoch: number;
  primary: boolean;
  /** Takes the backup whatever is installed. */
  replace: boolean;
  /** What was typed for the admin PIN of the books that a restore on the main device replaces. */
  pin?: string;
}

export interface EngineStart extends Year {
  authority: RememberedAuthority;
  primary: boolean;
}

/** What the controller needs of the device that it runs on. A refused call throws a `RequestFailure`. */
export interface NativeHost {
  readonly platform: string;
  readonly controlUrl: string;
  readonly deviceLabel: string;
  /** Somebody is signed in, though perhaps not with a token that still counts. */
  readonly hasAccount: boolean;
  build(): Promise<NativeBuild | null>;
  setSession(token: string): void | Promise<void>;
  /** This device as the store knows it. */
  getDevice(storeId: string): Promise<StoreDevice | null>;
  /** `replace` gives up the device that this one was to the store before. */
  registerDevice(storeId: string, label: string, replace: boolean): Promise<StoreDevice>;
  control<Answer>(route: string, call?: ControlCall): Promise<Answer>;
  /**
   * Has the year installed from a verified backup and marked for this epoch and role. Answers whether the books that
   * it replaced were backed up first.
   */
  prepare(year: YearPreparation): Promise<boolean>;
  /** Whether who has typed this may replace the main device's books; empty asks whether they have no admin PIN. */
  mayReplace?(year: Year, pin: string): Promise<boolean>;
  /** Whether the books that this device wrote as main device at this epoch are there. */
  keepsBooks?(year: Year, epoch: number): Promise<boolean>;
  /** The read-only copy that a phone keeps. */
  installedCopy?(year: Year): Promise<Installation | null>;
  /** Where this device's own books lie that another main device's have replaced. */
  replacedBooks?(year: Year): Promise<string | null>;
  start(start: EngineStart): Promise<RunningEngine>;
  stop(): Promise<void>;
  /** Calls the running engine. */
  local<Answer>(route: string, call?: EngineCall): Promise<Answer>;
  /** Has the running engine back the year up. */
  upload(year: Year, epoch: number, final: boolean): Promise<BackupRecord>;
  connection(year: Year): Promise<ControlConnection>;
  /** Replays another device's request on the running engine. Its failures end a sentence. */
  relay(job: RelayJob): Promise<RelayResult>;
  /** Prints a print view of the running engine without a dialog; the empty text is the default printer. */
  printSilently?(route: string, printer: string): Promise<void>;
  /** Tells who sits here of such a print that failed after the other device was told that it goes on. */
  printFailedLate?(error: unknown): void;
  rememberAuthority?(storeId: string, authority: RememberedAuthority): Promise<void>;
  rememberedAuthority?(storeId: string): Promise<RememberedAuthority | null>;
  progress?(progress: OperationProgress): void;
}
