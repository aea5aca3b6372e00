import type { ControlAccount, LedgerDescriptor, TabStripState } from '@zarvo/native-contract/bridge';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { messageOf } from '@zarvo/values/message-of';
import { launchTrace, traceTab } from '../launch-trace';
import type { AppWindow, PageView, Question } from '../platform/platform';
import type { DesktopSessions } from '../sessions/desktop-sessions';
import type { EarlyOpening } from './early-opening';
import { sameLedger, type Tab } from './saved-tab';
import { duplicatePath, tabPath } from './tab-address';
import { TabContexts } from './tab-contexts';
import { TabViews } from './tab-views';
import type { Workspace } from './workspace';
import type { WorkspaceFiles } from './workspace-files';

interface DesktopTabsOptions {
  window: AppWindow;
  pageOrigin: string;
  sessions: DesktopSessions;
  files: WorkspaceFiles;
  workspace: Workspace;
  account: ControlAccount | null;
  early: EarlyOpening;
  /** Prints a page of the tab's year, with the print dialog. */
  printPage(tabId: string, url: string): Promise<void>;
}

const STOPPED = 'This tab stopped. Reload it to recover your draft.';

type Notice = NonNullable<TabStripState['notice']>;

/** The window's tabs. Whatever changes them runs one after another, in the order in which it was asked for. */
export class DesktopTabs {
  readonly window: AppWindow;
  readonly views: TabViews;
  readonly contexts: TabContexts;
  readonly files: WorkspaceFiles;
  readonly early: EarlyOpening;
  readonly #options: DesktopTabsOptions;
  readonly #actions = new SerialQueue();
  readonly #closing = new Set<string>();
  /** What is told while the books are backed up for the end; it stands before the warning. */
  quitNotice: Notice | null = null;
  backupWarning: Notice | null = null;
  update: TabStripState['update'];
  /** Whether the user has agreed to the end: then nothing new begins. */
  isEnding = false;

  constructor(options: DesktopTabsOptions) {
    this.#options = options;
    this.window = options.window;
    this.files = options.files;
    this.early = options.early;
    this.views = new TabViews(this.window, () => Boolean(this.quitNotice ?? this.workspace.active?.error));
    this.contexts = new TabContexts(options.workspace, options.account, this.views, options.sessions);
    traceTab(this.views.strip, 'strip');
  }

  get workspace(): Workspace {
    return this.contexts.workspace;
  }

  async start(): Promise<void> {
    const { active } = this.workspace;
    await Promise.all([
      this.views.strip.load('/?desktopShell=1').then(() => launchTrace('strip-loaded')),
      this.#show((active ?? this.workspace.create()).id).then(() => launchTrace('tab-loaded')),
    ]);
    launchTrace('window-shown');
    this.changed();
  }

  /** Runs a change of the tabs in its turn. */
  act<Result>(action: () => Promise<Result> | Result): Promise<Result> {
    return this.#actions.run(() => {
      this.requireRunning();
      return action();
    });
  }

  requireRunning(): void {
    if (this.isEnding) throw new Error('Zarvo is closing');
  }

  /** Runs the end in its turn, too. It decides itself when nothing new begins. */
  end(sequence: () => Promise<void>): Promise<void> {
    return this.#actions.run(sequence);
  }

  create({ url, sourceTabId }: { url?: unknown; sourceTabId?: unknown } = {}): Promise<string> {
    return this.act(async () => {
      const { workspace } = this;
      const { sessions } = this.#options;
      const source = sourceTabId === undefined ? undefined : workspace.get(sourceTabId);
      const { id } = workspace.create(url, source);
      try {
        if (source && sessions.getSession(source.id)) await sessions.attachSession(id, source.id);
        await this.#show(id);
      } catch (error) {
        await sessions.closeLedger(id);
        this.#forget(id);
        workspace.drop(id);
        workspace.activeId = (workspace.find(source?.id) ?? workspace.tabs[0])?.id ?? '';
        this.views.show(workspace.activeId);
        this.changed();
        throw error;
      }
      return id;
    });
  }

  async duplicate(): Promise<void> {
    const { active } = this.workspace;
    await this.create(active && { url: duplicatePath(active.url), sourceTabId: active.id });
  }

  activate(id: unknown): Promise<void> {
    return this.act(() => this.#show(this.workspace.get(id).id));
  }

  /** Shows the tab at this place, counted from the end below zero; does nothing where there is none. */
  async activateAt(index: number): Promise<void> {
    const tab = this.workspace.tabs.at(index);
    if (tab) await this.activate(tab.id);
  }

  async cycle(step: 1 | -1): Promise<void> {
    const { tabs, activeId } = this.workspace;
    const place = tabs.findIndex(tab => tab.id === activeId);
    await this.activateAt((place + step) % tabs.length);
  }

  async closeActive(): Promise<void> {
    if (this.workspace.activeId) await this.close(this.workspace.activeId);
  }

  async close(id: unknown): Promise<void> {
    const tab = this.workspace.get(id);
    if (this.#closing.has(tab.id)) return;
    this.#closing.add(tab.id);
    try {
      await this.act(() => this.#close(tab.id));
    } finally {
      this.#closing.delete(tab.id);
    }
  }

  reopen(): Promise<void> {
    return this.act(async () => {
      const tab = this.workspace.reopen();
      if (tab) await this.#show(tab.id);
    });
  }

  move(id: unknown, index: unknown): Promise<void> {
    return this.act(() => {
      this.workspace.move(id, index);
      this.changed();
    });
  }

  navigate(action: unknown): Promise<void> {
    return this.act(async () => {
      const { shown } = this.views;
      const { active } = this.workspace;
      if (action === 'back') shown?.go(-1);
      else if (action === 'forward') shown?.go(1);
      else if (action !== 'reload') throw new Error('Invalid navigation action');
      else if (active && shown) await this.#reload(active, shown);
    });
  }

  toggleFullScreen(): Promise<void> {
    return this.views.toggleFullScreen();
  }

  revealStrip(): void {
    this.views.reveal.keyPressed();
  }

  state(): TabStripState {
    const notice = this.quitNotice ?? this.backupWarning;
    const { update } = this;
    return { ...this.workspace.state(), ...(notice && { notice }), ...(update && { update }) };
  }

  /** Has the strip offer a newer version that has downloaded. */
  updateReady(version: string): void {
    this.update = { version };
    this.changed();
  }

  /** Tells the strip, the window's title and the saved tabs what has changed. */
  changed(): void {
    this.views.strip.send('zarvoTabs.onState', this.state());
    const { title, company, year } = this.workspace.active ?? {};
    // A tab without a screen of its own is called Zarvo too.
    const parts = new Set([title, company, year, 'Zarvo'].filter(Boolean));
    this.window.setTitle([...parts].join(' — '));
    if (!this.isEnding) this.files.saveSoon(this.workspace);
  }

  /** Notes that the saved year of a tab is open again. */
  yearOpened(tabId: string, ledger: LedgerDescriptor): void {
    const tab = this.workspace.find(tabId);
    if (!tab || !sameLedger(tab.ledger, ledger)) return;
    this.contexts.toReopen.delete(tabId);
    delete tab.error;
    this.changed();
  }

  /** Whether to go on although these tabs hold unsaved work. */
  async confirmDirty(message: string, tabs: readonly Tab[]): Promise<boolean> {
    const count = tabs.filter(tab => tab.dirty).length;
    if (!count) return true;
    const subject = count === 1 ? 'This tab has' : `${count} tabs have`;
    const chosen = await this.ask({
      message,
      detail: `${subject} unsaved changes. Unsaved changes may be lost. Saved drafts can be recovered by reopening their tabs.`,
      buttons: ['Cancel', 'Continue'],
      defaultId: 0,
      cancelId: 0,
    });
    return chosen === 1;
  }

  async ask(question: Question): Promise<number> {
    await this.window.toFront();
    return this.window.ask(question);
  }

  /** Shows what went wrong in work that no page waits for. */
  showError(error: unknown, title = 'Zarvo'): void {
    const message = messageOf(error);
    this.ask({ title, message, buttons: ['OK'], defaultId: 0, cancelId: 0 }).catch(() => undefined);
  }

  runInBackground(work: () => Promise<unknown>): void {
    work().catch(error => this.showError(error));
  }

  async #show(id: string): Promise<void> {
    this.workspace.activeId = id;
    if (!this.views.find(id)) await this.#open(this.workspace.get(id));
    this.views.show(id);
    this.views.find(id)?.focus();
    this.contexts.push(id);
    this.changed();
  }

  async #open(tab: Tab): Promise<void> {
    if (tab.ledger && !this.#options.sessions.getSession(tab.id)) this.contexts.toReopen.add(tab.id);
    const view = this.views.create(tab.id);
    this.#follow(view);
    traceTab(view, 'tab');
    this.views.show(tab.id);
    await view.load(tab.url);
  }

  #follow(view: PageView): void {
    const note = (changes: Partial<Tab>): void => {
      const tab = this.workspace.find(this.views.tabOf(view.id));
      if (!tab) return;
      Object.assign(tab, changes);
      this.changed();
    };
    view.on('navigated', path => note(keptAddress(path)));
    // A page that begins anew holds nothing unsaved until it says so.
    view.on('loading', loading => note(loading ? { loading, dirty: false } : { loading }));
    view.on('failed', error => note({ loading: false, error }));
    view.on('gone', () => note({ loading: false, error: STOPPED }));
    view.on('openWindow', url =>
      this.runInBackground(() => this.#openWindow(this.views.tabOf(view.id), url)),
    );
  }

  /** A page's own pages open in a tab on the same year. Anything else can only be meant for paper. */
  async #openWindow(tabId: string | undefined, address: string): Promise<void> {
    const { pageOrigin, printPage } = this.#options;
    if (!tabId) return;
    const { origin, pathname, search, hash } = new URL(address);
    const isPage = origin === pageOrigin && !pathname.startsWith('/api/');
    if (isPage) await this.create({ url: pathname + search + hash, sourceTabId: tabId });
    else await printPage(tabId, address);
  }

  async #close(id: string): Promise<void> {
    const { workspace } = this;
    if (!(await this.confirmDirty('Close this tab?', [workspace.get(id)]))) return;
    this.early.forget(id);
    await this.#options.sessions.closeLedger(id);
    workspace.remove(id);
    // The next page is shown before this one goes, so that the window's own page never shows through.
    const next = this.#show(workspace.activeId || workspace.create().id);
    this.#forget(id);
    await next;
  }

  async #reload(tab: Tab, view: PageView): Promise<void> {
    if (!(await this.confirmDirty('Reload this tab?', [tab]))) return;
    delete tab.error;
    await view.load(tab.url);
  }

  #forget(id: string): void {
    this.contexts.toReopen.delete(id);
    this.views.destroy(id);
  }
}

/** The address to keep for a tab. One that no tab may have leaves the one before. */
function keptAddress(path: string): Partial<Tab> {
  try {
    return { url: tabPath(path) };
  } catch {
    return {};
  }
}
