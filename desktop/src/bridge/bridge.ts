/*
 * Routes a page's call to its handler, after finding out from the view which tab is calling. Calls
 * for `zarvoTabs` are answered directly, even for the strip, which has no tab. The others need a
 * tab, wait for the device identities and then pass the check that the tabs are running. Errors
 * from both paths leave through one place, where those about storage are reworded.
 */
import { refusalOf, sentencesAbout } from '@zarvo/service/storage-refusal';
import { STRIP_VIEW } from '../platform/platform';
import type { DesktopTabs } from '../window/desktop-tabs';
import { fieldsOf } from '../window/saved-tab';
import type { HostMethod, TabsMethod } from './bridge-methods';
import type { HostCalls } from './host-calls';
import { type Caller, requireTab, type TabsCalls } from './tabs-calls';

/**
 * Only the keys are used. The `Record` type makes the compiler ask for an entry when the contract
 * gains a method, and refuse a name that it lacks.
 */
const HOST_METHODS: Record<HostMethod, true> = {
  onOperationProgress: true,
  onForwardedSave: true,
  onBooksChanged: true,
  getEnvironment: true,
  setSession: true,
  getDevice: true,
  registerDevice: true,
  deviceAction: true,
  openLedger: true,
  closeLedger: true,
  resumeTransfer: true,
  backup: true,
  restore: true,
  mayRestore: true,
  print: true,
  printDocument: true,
  printers: true,
  saveFile: true,
};

const TABS_METHODS: Record<TabsMethod, true> = {
  getContext: true,
  state: true,
  onState: true,
  onContext: true,
  create: true,
  activate: true,
  close: true,
  reopen: true,
  move: true,
  update: true,
  frame: true,
  onFrame: true,
  setBar: true,
  setAccount: true,
  navigate: true,
  installUpdate: true,
};

/** The objects on each page's window, and their methods. */
export const BRIDGE = { zarvo: Object.keys(HOST_METHODS), zarvoTabs: Object.keys(TABS_METHODS) };

interface BridgeOptions {
  tabs: DesktopTabs;
  hostCalls: HostCalls;
  tabsCalls: TabsCalls;
  /** Settles once this computer's device identities have been read. */
  ready(): Promise<void>;
}

const ABOUT_FILES = sentencesAbout('the file to be written');

/** Answers the pages, each by the view that it stands in. */
export class Bridge {
  readonly #options: BridgeOptions;

  constructor(options: BridgeOptions) {
    this.#options = options;
  }

  /**
   * Answers a page's call. What the operating system says of a full disk or a closed folder becomes a sentence for the
   * user.
   */
  async answer(viewId: string, channel: string, args: unknown[]): Promise<unknown> {
    try {
      return await this.#answer(viewId, channel, args);
    } catch (error) {
      // An error for which `refusalOf` has no sentence goes on unchanged.
      throw refusalOf(error, ABOUT_FILES) ?? error;
    }
  }

  async #answer(viewId: string, channel: string, args: unknown[]): Promise<unknown> {
    const caller = this.#callerOf(viewId);
    const { tabs, hostCalls, tabsCalls, ready } = this.#options;
    // `zarvoTabs.create` gives `zarvoTabs` and `create`; a channel without a dot gives an empty
    // method, which neither table owns.
    const [object, method = ''] = channel.split('.');
    // This stands before `requireTab` and `ready`, so the strip can call and tabs respond while
    // the identities are still being read.
    if (object === 'zarvoTabs' && isMethodOf(tabsCalls, method)) return tabsCalls[method](caller, ...args);
    const tabId = requireTab(caller);
    if (!isMethodOf(hostCalls, method)) throw new Error('Unsupported native method');
    await ready();
    // Asked after the wait, since things may have changed in the meantime.
    tabs.requireRunning();
    return hostCalls[method](tabId, fieldsOf(args[0]));
  }

  #callerOf(viewId: string): Caller {
    if (viewId === STRIP_VIEW) return { viewId, tabId: null };
    const tabId = this.#options.tabs.views.tabOf(viewId);
    if (tabId === undefined) throw new Error('Untrusted application view');
    return { viewId, tabId };
  }
}

function isMethodOf<Calls extends object>(calls: Calls, method: PropertyKey): method is keyof Calls {
  // The name comes from a page as plain text. Looking at own properties alone keeps inherited ones
  // such as `constructor` or `toString` from being called as methods.
  return Object.hasOwn(calls, method);
}
