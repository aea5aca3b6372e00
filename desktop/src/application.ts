import { join } from 'node:path';
import type { ControlAccount } from '@zarvo/native-contract/bridge';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { LastFailure } from '@zarvo/service/last-failure';
import { serveUI } from '@zarvo/service/serve-ui';
import { messageOf } from '@zarvo/values/message-of';
import { AccountVault } from './account/account-vault';
import { changeAccount } from './account/change-account';
import { OwnCompaniesFile } from './account/own-companies';
import { BRIDGE, Bridge } from './bridge/bridge';
import { hostCalls } from './bridge/host-calls';
import { tabsCalls } from './bridge/tabs-calls';
import { DesktopHost } from './host/desktop-host';
import { launchTrace } from './launch-trace';
import { type OwnControlService, startOwnControlService } from './own-control-service';
import type { Platform } from './platform/platform';
import type { WindowStart } from './platform/window-start';
import { Printing } from './printing/printing';
import { watchBackups } from './quitting/backup-check';
import { reportForwardedSave } from './quitting/forwarded-save';
import { type Ending, QuitSequence } from './quitting/quit-sequence';
import { DesktopSessions } from './sessions/desktop-sessions';
import type { Settings } from './settings';
import { DesktopUpdates } from './updates/desktop-updates';
import { installUpdate } from './updates/install-update';
import { updateLog } from './updates/update-log';
import { DesktopTabs } from './window/desktop-tabs';
import { EarlyOpening } from './window/early-opening';
import { followTabKeys, windowKeys } from './window/tab-keys';
import type { Workspace } from './window/workspace';
import { WorkspaceFiles } from './window/workspace-files';

/** Builds what lives as long as the window does, and joins it. The shown tab's books open while the window does. */
export async function startApplication(
  start: WindowStart,
  platform: Platform,
  settings: Settings,
): Promise<void> {
  let tabs: DesktopTabs | undefined;
  /** Whether the shown tab stands with its year: until then no other books are opened. */
  let isStanding = false;
  const pageOrigin = settings.pageServer ?? PAGE_ORIGIN;
  const openingWindow = start.open({
    pageOrigin,
    ...(!settings.pageServer && { serve: serveUI(join(platform.resources, 'ui')) }),
    bridge: BRIDGE,
    keys: windowKeys(),
    request: (viewId, channel, args) => bridge.answer(viewId, channel, args),
    isEnding: () => tabs?.isEnding ?? false,
  });
  // A failure of the window is thrown where it is waited for below, which is soon enough.
  openingWindow.catch(() => undefined);

  const vault = new AccountVault(platform);
  const files = new WorkspaceFiles({
    folder: platform.userData,
    failed: sentence => tabs?.showError(sentence),
  });
  const [{ host, service }, { workspace, problem }, savedAccount] = await Promise.all([
    startHost(platform, settings, pageOrigin),
    files.read(),
    vault.load(),
  ]);
  let identityProblem = '';
  const ready = host.init().then(() => {
    identityProblem = host.identityProblem;
    launchTrace('host-ready');
  });
  ready.catch(() => undefined);
  const companies = new OwnCompaniesFile(host);
  const lastFailure = new LastFailure();
  const sessions = new DesktopSessions(host, {
    onSessionChanged: (tabId, session) => {
      tabs?.contexts.push(tabId);
      // The opened year's company may be new, and then the engines' list of own companies lacks it.
      if (session) void companies.refresh();
    },
    onForwardedSave: (save, tabIds) => tabs && reportForwardedSave(tabs, save, tabIds),
    onBooksChanged: (news, tabIds) => tabs?.views.sendTo(tabIds, 'zarvo.onBooksChanged', news),
    yearsOfTabs: () => {
      if (!isStanding || !tabs?.contexts.account || !tabs.contexts.isOwnWorkspace) return [];
      return tabs.workspace.tabs.flatMap(({ ledger }) => ledger ?? []);
    },
    onBackgroundError: error => {
      if (!lastFailure.isSame(messageOf(error))) console.error(error);
    },
  });
  const account = takeWorkspace(workspace, savedAccount);
  if (account) await Promise.all([sessions.setSession(account), companies.begin(account.userId)]);
  launchTrace('account-loaded');

  const early = new EarlyOpening((tabId, ledger) => tabs?.yearOpened(tabId, ledger));
  const { active } = workspace;
  let shownYear: Promise<unknown> = Promise.resolve();
  if (account && active?.ledger) {
    launchTrace('early-opening');
    const opening = sessions.openLedger(active.id, active.ledger);
    early.begin(active.id, active.ledger, opening);
    shownYear = opening.catch(() => undefined);
  }

  const window = await openingWindow;
  launchTrace('window-created');
  const printing = new Printing(platform, window);
  host.setRelayedPrinter(
    (engine, route, printer) => printing.printRelayed(engine, route, printer),
    error => tabs?.showError(error, 'A bill of another device did not print'),
  );
  const open = new DesktopTabs({
    window,
    pageOrigin,
    sessions,
    files,
    workspace,
    account,
    early,
    printPage: (tabId, url) => printing.print(sessions.requireBooks(tabId), { url, output: 'printer' }),
  });
  tabs = open;
  const updates = new DesktopUpdates({
    platform,
    log: updateLog(join(platform.userData, 'logs')),
    onDownloaded: version => open.updateReady(version),
  });
  const quit = endWithWindow({ start, platform, tabs, sessions, service, updates });
  const isReady = () => ready;
  const bridge = new Bridge({
    tabs,
    ready: isReady,
    hostCalls: hostCalls(tabs, sessions, printing),
    tabsCalls: tabsCalls(tabs, {
      ready: isReady,
      setAccount: (callerTab, wanted) =>
        changeAccount(open, sessions, { vault, companies }, { callerTab, wanted }),
      installUpdate: () => installUpdate(open, () => quit({ isRestart: true })),
    }),
  });
  host.setProgressListener(progress => open.views.sendToTabs('zarvo.onOperationProgress', progress));
  followTabKeys(tabs);

  if (problem) tabs.showError(problem);
  if (service?.problem) tabs.showError(service.problem);
  await Promise.all([ready, tabs.start()]);
  if (identityProblem) tabs.showError(identityProblem);
  launchTrace('tabs-started');
  void shownYear.then(() => {
    isStanding = true;
  });
  // The list of companies asks for the build next. Finding it out takes a process of its own, which nobody needs beside
  // the browser's start.
  if (!active?.ledger) void host.build();
  // Windows takes its time to find the key and the printers, and nobody should wait for them with his first sign-up or
  // bill.
  platform.secrets.encrypt('').catch(() => undefined);
  printing.learnPrinters();
  watchBackups(tabs, sessions);
  await updates.start(settings.firstUpdateCheckMs);
}

async function startHost(
  platform: Platform,
  { controlUrl }: Settings,
  pageOrigin: string,
): Promise<{ host: DesktopHost; service: OwnControlService | null }> {
  if (controlUrl) return { host: new DesktopHost({ platform, controlUrl }), service: null };
  const service = await startOwnControlService({ ...platform, pageOrigin });
  return { host: new DesktopHost({ platform, controlUrl: service.origin }), service };
}

/** Gives the window's tabs to the saved account, and answers it; null where they are somebody else's. */
function takeWorkspace(workspace: Workspace, account: ControlAccount | null): ControlAccount | null {
  if (!account || (workspace.ownerId && workspace.ownerId !== account.userId)) return null;
  workspace.ownerId = account.userId;
  return account;
}

interface Running {
  start: WindowStart;
  platform: Platform;
  tabs: DesktopTabs;
  sessions: DesktopSessions;
  service: OwnControlService | null;
  updates: DesktopUpdates;
}

type Quit = (way?: Ending) => void;

function endWithWindow({ start, platform, tabs, sessions, service, updates }: Running): Quit {
  const { window } = tabs;
  const quitting = new QuitSequence(tabs, sessions, isRestart => {
    if (isRestart) updates.restart();
    return window.close();
  });
  const quit: Quit = way => {
    quitting.run(way).catch(error => tabs.showError(error, 'Zarvo is still open'));
  };
  window.on('closeRequested', () => quit());
  // SIGHUP comes from a terminal that was closed.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => quit({ isSignalled: true }));
  }
  window.on('closed', async () => {
    // The browser can end without being asked to. An engine that doesn't stop now ends by itself.
    await sessions.shutdown().catch(() => undefined);
    // The service ends last, because the final backups go there.
    await service?.stop();
    await platform.close();
    start.release();
    process.exit();
  });
  return quit;
}
