/*
 * Builds the table that the bridge calls with a tab's id and the fields of the page's first
 * argument. Opening and closing a year run inside `tabs.act` and keep three things in step: the
 * session, the ledger noted on the tab, and the context pushed to its page. Most other calls go
 * straight to the sessions, or to printing once the tab is known to have books.
 */
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { launchTrace } from '../launch-trace';
import type { Printing } from '../printing/printing';
import type { DesktopSessions } from '../sessions/desktop-sessions';
import type { DesktopTabs } from '../window/desktop-tabs';
import { readLedger } from '../window/saved-tab';
import type { Call, HostMethod } from './bridge-methods';

type Fields = Record<string, unknown>;

export type HostCalls = Record<Call<HostMethod>, (tabId: string, input: Fields) => Promise<unknown>>;

/** The methods of `zarvo`. Each acts on the year of the tab that calls, whichever tab is shown. */
export function hostCalls(tabs: DesktopTabs, sessions: DesktopSessions, printing: Printing): HostCalls {
  // Binds a method's name now and takes the tab and input at each call, so `backup` becomes
  // `sessions.call(tabId, 'backup', input)`.
  const ofSessions = (method: string) => (tabId: string, input: Fields) =>
    sessions.call(tabId, method, input);

  const openLedger = (tabId: string, input: Fields): Promise<LedgerSession> => {
    launchTrace('open-ledger-asked');
    return tabs.act(async () => {
      // The time between this mark and the one before is what the call spent waiting for its turn
      // in `tabs.act`.
      launchTrace('open-ledger-start');
      const tab = tabs.workspace.get(tabId);
      const ledger = readLedger(input);
      const { backupId } = input;
      // An opening begun ahead of the page's call is used only for a plain opening; with a
      // `backupId`, `early` is null and the sessions are asked afresh.
      const early = backupId === undefined ? tabs.early.take(tabId, ledger) : null;
      const opening = typeof backupId === 'string' ? { ...ledger, backupId } : ledger;
      const session = await (early ?? sessions.openLedger(tabId, opening));
      // Set only once the session is there, so a failed opening leaves the tab's former ledger in
      // place.
      tab.ledger = ledger;
      tabs.yearOpened(tabId, ledger);
      tabs.contexts.push(tabId);
      launchTrace('open-ledger-done');
      return session;
    });
  };

  const closeLedger = (tabId: string): Promise<void> =>
    tabs.act(async () => {
      tabs.contexts.toReopen.delete(tabId);
      await sessions.closeLedger(tabId);
      delete tabs.workspace.get(tabId).ledger;
      tabs.changed();
      tabs.contexts.push(tabId);
    });

  return {
    getEnvironment: () => sessions.getEnvironment(),
    // A page can't bring in a session of its own: its token must equal that of the account already
    // held, and nothing is stored here.
    setSession: async (_, { token }) => {
      const { account } = tabs.contexts;
      if (!account || token !== account.token) throw new Error('Use the desktop account session');
    },
    openLedger,
    closeLedger,
    getDevice: ofSessions('getDevice'),
    registerDevice: ofSessions('registerDevice'),
    deviceAction: ofSessions('deviceAction'),
    resumeTransfer: ofSessions('resumeTransfer'),
    backup: ofSessions('backup'),
    restore: ofSessions('restore'),
    mayRestore: ofSessions('mayRestore'),
    // `requireBooks` comes first in each of the calls that print or save. As the function is
    // async, an error thrown there reaches the caller as a rejection.
    print: async (tabId, request) => printing.print(sessions.requireBooks(tabId), request),
    printDocument: async (tabId, request) => {
      sessions.requireBooks(tabId);
      await printing.printDocument(request);
    },
    printers: () => printing.printers(),
    saveFile: async (tabId, file) => {
      sessions.requireBooks(tabId);
      await printing.saveFile(file);
    },
  };
}
