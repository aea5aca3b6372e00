import type { ControlAccount, DesktopTabContext } from '@zarvo/native-contract/bridge';
import type { DesktopSessions } from '../sessions/desktop-sessions';
import type { TabViews } from './tab-views';
import type { Workspace } from './workspace';

/** What each tab is told about its account and its year. */
export class TabContexts {
  workspace: Workspace;
  account: ControlAccount | null;
  /** Tabs whose page is to open their saved year again. */
  readonly toReopen = new Set<string>();
  readonly #views: TabViews;
  readonly #sessions: DesktopSessions;
  #isHeld = false;

  constructor(
    workspace: Workspace,
    account: ControlAccount | null,
    views: TabViews,
    sessions: DesktopSessions,
  ) {
    this.workspace = workspace;
    this.account = account;
    this.#views = views;
    this.#sessions = sessions;
  }

  get isOwnWorkspace(): boolean {
    return !this.account || this.workspace.ownerId === this.account.userId;
  }

  of(tabId: string): DesktopTabContext {
    const { ledger, url } = this.workspace.get(tabId);
    const session = this.#sessions.getSession(tabId);
    const isToReopen = !session && this.toReopen.has(tabId) && this.isOwnWorkspace;
    return {
      tabId,
      ...(this.account && { account: { ...this.account } }),
      ...(session && { session }),
      ...(isToReopen && ledger && { restore: { ledger: { ...ledger }, url } }),
    };
  }

  push(tabId: string): void {
    if (this.#isHeld || !this.workspace.find(tabId)) return;
    this.#views.find(tabId)?.send('zarvoTabs.onContext', this.of(tabId));
  }

  pushAll(): void {
    for (const { id } of this.workspace.tabs) this.push(id);
  }

  /** Runs a change, during which no tab is told anything, so that none sees half of it. */
  async hold(change: () => Promise<void>): Promise<void> {
    this.#isHeld = true;
    try {
      await change();
    } catch (error) {
      this.#isHeld = false;
      this.pushAll();
      throw error;
    }
    this.#isHeld = false;
  }
}
