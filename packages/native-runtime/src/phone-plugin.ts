import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type {
  PrintDocumentRequest,
  PrintOutput,
  SavedLogin,
  SharedFileSet,
  StoreDevice,
} from '@zarvo/native-contract/bridge';
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import type {
  ControlConnection,
  EngineStart,
  Installation,
  RunningEngine,
  Year,
  YearPreparation,
} from './native-host';

export interface PhoneEnvironment {
  /** "android", or that of another phone. */
  platform: string;
  controlUrl: string;
  deviceLabel: string;
  /** The engine's build record as JSON. */
  buildInfo?: string;
}

interface PluginCall {
  path: string;
  method?: string;
  body?: unknown;
}

/**
 * What the phone's own application does for the pages: it holds the books and the credentials and runs the engine.
 * Every call takes one record and gives one, which is all that passes between a page and its application.
 */
export interface ZarvoHostPlugin {
  getEnvironment(): Promise<PhoneEnvironment>;
  addListener(event: 'progress', listener: (progress: OperationProgress) => void): Promise<unknown>;
  addListener(event: 'shared', listener: (shared: SharedFileSet) => void): Promise<unknown>;
  setSession(account: { token: string }): Promise<void>;
  getDevice(store: { storeId: string }): Promise<{ device: StoreDevice | null }>;
  registerDevice(device: { storeId: string; label: string; replace: boolean }): Promise<StoreDevice>;
  /** A refusal of the control service fails with the code "HTTP_" and its status. */
  control(call: PluginCall & { deviceStore?: string }): Promise<{ value: unknown }>;
  prepare(year: YearPreparation): Promise<void>;
  installedCopy(year: Year): Promise<{ copy: Installation | null }>;
  start(start: EngineStart): Promise<RunningEngine>;
  stop(): Promise<void>;
  local(call: PluginCall & { timeoutMs?: number }): Promise<{ value: unknown }>;
  upload(year: Year & { epoch: number; final: boolean }): Promise<BackupRecord>;
  relay(request: { job: RelayJob }): Promise<RelayResult>;
  connection(year: Year): Promise<ControlConnection>;
  /** Which printer is chosen in the phone's own dialog. */
  print(request: { url: string; output: PrintOutput }): Promise<void>;
  printDocument(request: PrintDocumentRequest): Promise<void>;
  saveFile(file: { name: string; mimeType: string; data: string }): Promise<void>;
  sharedFiles(): Promise<{ shared: SharedFileSet | null }>;
  readSharedFile(file: { id: string; index: number }): Promise<{ data: string }>;
  clearSharedFiles(set: { id: string }): Promise<void>;
  /** Android's alone, as is the next. */
  savedLogin(): Promise<{ login?: SavedLogin; saved: boolean }>;
  saveLogin(login: SavedLogin): Promise<void>;
}
