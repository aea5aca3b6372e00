import type { EventEmitter } from 'node:events';
import type { PrinterInfo } from '@zarvo/native-contract/bridge';
import type { PageFile } from '@zarvo/service/serve-ui';

/** What the desktop process needs of the browser and of the system. Nothing above this folder knows either of them. */
export interface Platform {
  /** The folder of everything that the application keeps on this computer. */
  readonly userData: string;
  readonly temp: string;
  /** The folder that the application's processes and pages were built into. */
  readonly resources: string;
  printers(): Promise<PrinterInfo[]>;
  /** Opens a page to be printed: hidden, with fresh storage, and unable to load anything but itself. */
  openPrintView(htmlFile: string, kind: PrintKind): Promise<PrintView>;
  readonly secrets: Secrets;
  /** Opens what installs newer versions; null where the application can't be replaced by one. */
  openUpdater(log: UpdateLog): Promise<Updater | null>;
  /** Ends everything that this layer still runs, and installs an update that has downloaded. */
  close(): Promise<void>;
}

export interface Secrets {
  encrypt(text: string): Promise<Buffer>;
  decrypt(data: Buffer): Promise<string>;
}

export type UpdateLog = (level: 'info' | 'warn' | 'error', message: unknown) => void;

export interface UpdaterEvents {
  downloaded: [version: string];
}

export interface Updater extends EventEmitter<UpdaterEvents> {
  /** Looks for a newer version than the running one, and downloads it. A failure is only logged. */
  check(): Promise<void>;
  /** Has the application open again once it has ended and the update is installed. */
  openAgain(): void;
}

export interface WindowOptions {
  /** The one origin that views load from and that may use the bridge. */
  pageOrigin: string;
  /** Answers the pages' own files; without it, they come from a server at the page origin. */
  serve?(path: string): Promise<PageFile | null>;
  /** The bridge's objects on each page's window, and their methods; one named on… takes a listener. */
  bridge: Record<string, readonly string[]>;
  /** Answers a bridge method, called "<object>.<method>". A failure reaches the page with its message. */
  request(viewId: string, channel: string, args: unknown[]): Promise<unknown>;
  /** Key presses that no page gets to see. */
  keys: readonly WindowKey[];
  /** Whether the application is ending. A second start then waits for that in place of showing its window. */
  isEnding?(): boolean;
}

/** A modifier that isn't mentioned may be held or not; `command` is Ctrl or Meta. */
export interface WindowKey {
  id: string;
  key: string;
  command?: boolean;
  ctrl?: boolean;
  meta?: boolean;
  shift?: boolean;
  alt?: boolean;
}

export interface WindowEvents {
  /** The user wants the window closed. It stays open until `close` is called. */
  closeRequested: [];
  closed: [];
  fullScreen: [on: boolean];
  focus: [on: boolean];
  /** In full screen: the pointer's distance from the window's top, null once it has left the window. */
  pointer: [y: number | null];
  key: [id: string, viewId: string | null];
}

/** The id of the view that lies across the window's top and comes back by itself when its process has stopped. */
export const STRIP_VIEW = 'strip';

export interface WindowLayout {
  barHeight: number;
  /** The view below the strip. */
  shown: string;
  stripVisible: boolean;
  /** The shown view fills the window, and a visible strip lies over it. */
  fullScreen: boolean;
}

export interface Question {
  title?: string;
  message: string;
  detail?: string;
  buttons: string[];
  defaultId: number;
  /** The number of the button that Escape stands for. */
  cancelId: number;
}

export interface AppWindow extends EventEmitter<WindowEvents> {
  /** The window's own buttons lie over the strip, which leaves room for them. */
  readonly drawsButtonsOverStrip: boolean;
  /** A view is empty until its first `load`. */
  createView(id: string): PageView;
  layout(layout: WindowLayout): void;
  setTitle(title: string): void;
  setColours(background: string, foreground: string): void;
  toFront(): Promise<void>;
  hasFocus(): boolean;
  setFullScreen(on: boolean): Promise<void>;
  /** Asks the user, and answers the number of the button that was chosen. */
  ask(question: Question): Promise<number>;
  /** Saves through the system's dialog: the file's path, or null when the user cancelled. */
  saveFile(name: string, data: Buffer, type: string): Promise<string | null>;
  printWithDialog(html: string, kind: PrintKind): Promise<void>;
  notify(notification: { title: string; body: string }, clicked: () => void): void;
  openDeveloperTools(): void;
  close(): Promise<void>;
}

export interface ViewEvents {
  /** The path, query and fragment that the view shows now. */
  navigated: [path: string];
  loading: [on: boolean];
  domReady: [];
  /** The page itself could not be loaded. */
  failed: [text: string];
  /** The page's process has stopped; `load` brings the view back. */
  gone: [];
  /** The page wants a window of its own at this address. None is opened. */
  openWindow: [url: string];
}

export interface PageView extends EventEmitter<ViewEvents> {
  readonly id: string;
  /** Loads the page afresh, whatever became of the one before. */
  load(path: string): Promise<void>;
  go(step: -1 | 1): void;
  focus(): void;
  hasFocus(): boolean;
  /** Calls the page's listeners of the bridge method "<object>.<method>". */
  send(channel: string, value: unknown): void;
  /** Runs a script in the page and gives its answer, waiting for a promise. */
  evaluate(script: string): Promise<unknown>;
  /** The page closes without being asked. */
  destroy(): void;
}

/** An invoice says itself when it is ready and on which sheet it prints; a report prints on A4. */
export type PrintKind = 'invoice' | 'report';

export interface Sheet {
  paper: 'A4' | 'A5';
  orientation: 'portrait' | 'landscape';
}

export interface PrintView {
  ready(): Promise<Sheet>;
  pdf(sheet: Sheet): Promise<Buffer>;
  /** Prints without a dialog; the empty name is the default printer. */
  print(sheet: Sheet, printer: string): Promise<void>;
  close(): Promise<void>;
}
