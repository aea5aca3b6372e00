import type { Authority } from './authority';
import type { NativeBuild } from './build-record';
import type { DatedTables } from './dated-tables';
import type { LedgerSession, OperationProgress } from './ledger-session';
import type { SavedFileRequest } from './saved-file';

// What a page finds on its window: `zarvo`, the host of the books, answered on phones too, and `zarvoTabs`,
// the tabs of the desktop's window.

export type RemoveListener = () => void;

export interface ControlAccount {
  token: string;
  userId: string;
  email: string;
}

/** The year that a tab asks for: kept on this device, or edited through the store's main device. */
export interface LedgerDescriptor {
  storeId: string;
  ledgerId: string;
  mode: 'local' | 'connected';
}

export interface SystemFacts {
  os: string;
  osVersion: string;
  arch: string;
  cpu: string;
  cores: number;
  memoryGb: number;
  runtime: string;
}

export interface HostEnvironment {
  platform: string;
  /** Origin of the control service. */
  controlUrl: string;
  deviceLabel: string;
  build: NativeBuild | null;
  /** The desktop's alone. */
  system?: SystemFacts;
}

/** This device as a store knows it. */
export interface StoreDevice {
  id: string;
  label: string;
}

export interface DeviceActionRequest {
  storeId: string;
  action: 'activate' | 'handoff-start' | 'handoff-ack' | 'recovery-activate';
  /** Goes to the control service unchanged. */
  body: Record<string, unknown>;
}

/** Another device saved documents through this main device. */
export interface ForwardedSave {
  storeId: string;
  ledgerId: string;
  actor: { name: string; email: string; device: string };
  kind: 'invoice' | 'note' | 'voucher';
  ids: string[];
}

export type PrintOutput = 'printer' | 'pdf';

export interface PrintRequest {
  /** A print page of the tab's own year. */
  url: string;
  output: PrintOutput;
  /** Prints without a dialog; the empty text is the default printer. */
  printer?: string;
}

export interface PrintDocumentRequest {
  html: string;
  title: string;
  output: PrintOutput;
}

export interface PrinterInfo {
  name: string;
  label: string;
}

/** Files that another application on the phone shared into this one. */
export interface SharedFileSet {
  id: string;
  files: { name: string; mimeType: string; size: number }[];
  /** How many the host left out. */
  skipped: number;
}

export interface SavedLogin {
  email: string;
  password: string;
}

export interface RestoreOutcome {
  /** The books that the main device had are a backup now. Damaged or missing ones can't become one. */
  isReplacedKept: boolean;
}

export interface HostBridge {
  onOperationProgress(listener: (progress: OperationProgress) => void): RemoveListener;
  onForwardedSave(listener: (save: ForwardedSave) => void): RemoveListener;
  getEnvironment(): Promise<HostEnvironment>;
  setSession(session: { token: string }): Promise<void>;
  getDevice(store: { storeId: string }): Promise<StoreDevice | null>;
  registerDevice(device: { storeId: string; label: string; replace?: boolean }): Promise<StoreDevice>;
  deviceAction(request: DeviceActionRequest): Promise<Authority>;
  openLedger(ledger: LedgerDescriptor & { backupId?: string }): Promise<LedgerSession>;
  closeLedger(): Promise<void>;
  resumeTransfer(store: { storeId: string }): Promise<Authority>;
  backup(year: { storeId: string; ledgerId: string }): Promise<unknown>;
  /** `pin` is what `mayRestore` has agreed to. */
  restore(backup: {
    storeId: string;
    ledgerId: string;
    backupId: string;
    pin?: string;
  }): Promise<RestoreOutcome>;
  print(request: PrintRequest): Promise<void>;
  printDocument(request: PrintDocumentRequest): Promise<void>;
  saveFile(file: SavedFileRequest): Promise<void>;
  /**
   * What has changed in the year that the page shows, whoever changed it. A phone hears of it where it edits through the
   * main device.
   */
  onBooksChanged?(listener: (news: DatedTables) => void): RemoveListener;
  /** The desktop's alone. */
  printers?(): Promise<PrinterInfo[]>;
  /**
   * Whether who has typed this may replace the year's books on their main device: their admin PIN, its recovery code, or
   * nothing where they have none.
   */
  mayRestore?(books: { storeId: string; ledgerId: string; pin: string }): Promise<boolean>;
  /** The phone's alone, from here on. */
  renewSession?(session: { token: string }): Promise<void>;
  savedLogin?(): Promise<{ login?: SavedLogin; saved: boolean }>;
  saveLogin?(login: SavedLogin): Promise<void>;
  sharedFiles?(): Promise<SharedFileSet | null>;
  onSharedFiles?(listener: (shared: SharedFileSet) => void): RemoveListener;
  /** The bytes of one file of the set, in Base64. */
  readSharedFile?(file: { id: string; index: number }): Promise<string>;
  clearSharedFiles?(set: { id: string }): Promise<void>;
}

export interface DesktopTabContext {
  /** Null in the tab strip, which gets none of the fields below. */
  tabId: string | null;
  account?: ControlAccount;
  session?: LedgerSession;
  /** The year to open again, at the address where the tab stood; never beside a session. */
  restore?: { ledger: LedgerDescriptor; url: string };
}

export interface TabStripState {
  /** Empty when no tab is shown. */
  activeId: string;
  tabs: TabState[];
  notice?: { tone: 'busy' | 'warning'; text: string };
  /** An update that has downloaded. */
  update?: { version: string };
}

export interface TabState {
  id: string;
  title: string;
  company: string;
  year: string;
  url: string;
  dirty: boolean;
  loading: boolean;
  /** Why the tab failed, as a sentence. */
  error?: string;
}

/** Room in the strip for the window's own buttons, in pixels. */
export interface TabFrame {
  insetLeft: number;
  insetRight: number;
  fullScreen: boolean;
}

export interface TabUpdate {
  title?: string;
  company?: string;
  year?: string;
  /** The tab holds unsaved work. */
  dirty?: boolean;
}

export interface TabBar {
  height: number;
  /** "#" and six hexadecimal digits, as is the foreground. */
  background: string;
  foreground: string;
}

export interface TabsBridge {
  getContext(): Promise<DesktopTabContext>;
  onContext(listener: (context: DesktopTabContext) => void): RemoveListener;
  state(): Promise<TabStripState>;
  onState(listener: (state: TabStripState) => void): RemoveListener;
  frame(): Promise<TabFrame>;
  onFrame(listener: (frame: TabFrame) => void): RemoveListener;
  /** Answers the new tab's id; a source tab lends it its year. */
  create(tab?: { url?: string; sourceTabId?: string }): Promise<string>;
  activate(id: string): Promise<void>;
  close(id: string): Promise<void>;
  reopen(): Promise<void>;
  move(id: string, index: number): Promise<void>;
  update(tab: TabUpdate): Promise<void>;
  setBar(bar: TabBar): Promise<void>;
  setAccount(account: ControlAccount | null): Promise<void>;
  navigate(action: 'back' | 'forward' | 'reload'): Promise<void>;
  installUpdate(): Promise<void>;
}
