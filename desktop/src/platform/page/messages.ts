import type { Question, WindowKey, WindowLayout } from '../platform';

/** What the scripts in a page tell the desktop process, as JSON through the page's binding. */
export type ViewMessage =
  | { kind: 'request'; id: number; channel: string; args: unknown[] }
  | { kind: 'open'; url: string }
  | SharedMessage;

export type HostMessage = { kind: 'resized' } | SharedMessage;

/** What the pages and the window's own page both tell. */
export type SharedMessage =
  { kind: 'key'; id: string } | { kind: 'focus'; on: boolean } | { kind: 'pointer'; y: number | null };

export interface HostSettings {
  binding: string;
  keys: readonly WindowKey[];
}

export interface ViewSettings extends HostSettings {
  viewId: string;
  pageOrigin: string;
  bridge: Record<string, readonly string[]>;
}

/** What the desktop process calls in a view's page. */
export interface ViewReceiver {
  answer(id: number, failure: string | null, value: unknown): void;
  push(channel: string, value: unknown): void;
  show(on: boolean): void;
  watchPointer(on: boolean): void;
  go(step: number): void;
}

/** What the desktop process calls in the window's own page. */
export interface HostReceiver {
  layout(layout: WindowLayout): void;
  setTitle(title: string): void;
  /** Sets the page's colours by their CSS properties. */
  setColours(colours: Record<string, string>): void;
  /** Makes a view's frame, in place of the one it had. */
  putFrame(id: string, url: string): void;
  removeFrame(id: string): void;
  focusFrame(id: string): void;
  putPrintFrame(html: string): void;
  removePrintFrame(): void;
  hasFocus(): boolean;
  ask(question: Question): Promise<number>;
  /** Starts an empty download. */
  download(name: string, type: string): void;
  /** Shows a notification, and answers whether the user clicked it. */
  notify(title: string, body: string): Promise<boolean>;
}

/** Where the desktop process finds the receiver in a page. */
export const RECEIVER = 'zarvo.receiver';
