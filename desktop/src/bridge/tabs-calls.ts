/*
 * Builds the table of calls that act on the tabs themselves, each given its caller by the bridge.
 * Some serve the strip and the pages alike, some need a tab, and two are for the strip alone. What
 * a page sends is unknown data, so it is checked here or handed on for the tabs to read.
 */
import { STRIP_VIEW } from '../platform/platform';
import type { DesktopTabs } from '../window/desktop-tabs';
import { fieldsOf, readLabel } from '../window/saved-tab';
import type { Call, TabsMethod } from './bridge-methods';

/** The view that calls, and its tab; the strip has none. */
export interface Caller {
  viewId: string;
  tabId: string | null;
}

type Answer = (caller: Caller, ...args: unknown[]) => unknown;

export type TabsCalls = Record<Call<TabsMethod>, Answer>;

/**
 * Narrows the caller to one with a tab; the strip, whose `tabId` is null, is turned away.
 */
export function requireTab({ tabId }: Caller): string {
  if (tabId === null) throw new Error('Open an accounting tab first');
  return tabId;
}

interface TabsCallsOptions {
  ready(): Promise<void>;
  setAccount(callerTab: string, account: unknown): Promise<void>;
  installUpdate(): Promise<void>;
}

/** The methods of `zarvoTabs`. */
export function tabsCalls(
  tabs: DesktopTabs,
  { ready, setAccount, installUpdate }: TabsCallsOptions,
): TabsCalls {
  return {
    getContext: ({ tabId }) => (tabId === null ? { tabId } : tabs.contexts.of(tabId)),
    state: () => tabs.state(),
    frame: () => tabs.views.frame(),
    create: ({ tabId }, given) => {
      const { url, sourceTabId } = fieldsOf(given);
      // The strip may name any tab as the source. A page may name its own or none: from tab `a`, a
      // source of `b` is refused.
      if (tabId !== null && sourceTabId !== undefined && sourceTabId !== tabId) {
        throw new Error('A tab can only duplicate its own session');
      }
      return tabs.create({ url, sourceTabId });
    },
    activate: (_, id) => tabs.activate(id),
    close: (_, id) => tabs.close(id),
    reopen: () => tabs.reopen(),
    move: (_, id, index) => tabs.move(id, index),
    navigate: (_, action) => tabs.navigate(action),
    update: (caller, given) => {
      const tab = tabs.workspace.get(requireTab(caller));
      // While the tabs are ending, late news from a page is dropped without an error.
      if (tabs.isEnding) return;
      const { title, company, year, dirty } = fieldsOf(given);
      // The present value goes along as the second argument of each `readLabel`, beside what the
      // page sent.
      tab.title = readLabel(title, tab.title);
      tab.company = readLabel(company, tab.company);
      tab.year = readLabel(year, tab.year);
      // Anything but a boolean, such as a missing field, leaves the mark as it was.
      if (typeof dirty === 'boolean') tab.dirty = dirty;
      tabs.changed();
    },
    setBar: ({ viewId }, given) => {
      const { height, background, foreground } = fieldsOf(given);
      if (viewId !== STRIP_VIEW) throw new Error('Only the tab bar can resize its view');
      // `typeof` also calls NaN and Infinity numbers, hence the second test.
      if (typeof height !== 'number' || !Number.isFinite(height)) throw new Error('Invalid tab bar height');
      if (!isColour(background) || !isColour(foreground)) throw new Error('Invalid tab bar colours');
      tabs.views.setBar(height, background, foreground);
    },
    setAccount: async (caller, account) => {
      // The tab is noted before the two waits below, so that the check inside `act` can tell
      // whether the view still belongs to it. Checking before `act` would leave a gap in which the
      // tab could change.
      const tabId = requireTab(caller);
      await ready();
      await tabs.act(() => {
        // Another account's sign-in may have come first, and given the page another tab.
        if (tabs.views.tabOf(caller.viewId) !== tabId) throw new Error('This accounting tab has changed');
        return setAccount(tabId, account);
      });
    },
    installUpdate: ({ viewId }) => {
      if (viewId !== STRIP_VIEW) throw new Error('Only the tab bar can install an update');
      return installUpdate();
    },
  };
}

/**
 * Accepts a hash and six hex digits in either case: `#1a2B3c` passes, while `#fff` and `red`
 * don't.
 */
function isColour(value: unknown): value is string {
  return typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value);
}
