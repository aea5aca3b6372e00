import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { freezeEngine } from '@zarvo/native-runtime/engine-calls';
import { copyOf, isEdited, type SessionEntry, settleAll } from './session-entry';

/** Which years are open, and which tab shows which. */
export class OpenYears {
  readonly #entries = new Map<string, SessionEntry>();
  readonly #tabs = new Map<string, SessionEntry>();
  readonly #tellTab: (tabId: string, session: LedgerSession | null) => void;

  constructor(tellTab: (tabId: string, session: LedgerSession | null) => void) {
    this.#tellTab = tellTab;
  }

  get all(): SessionEntry[] {
    return [...this.#entries.values()];
  }

  /** The years that this computer edits as their store's main device. */
  get edited(): SessionEntry[] {
    return this.all.filter(isEdited);
  }

  find(key: string): SessionEntry | undefined {
    return this.#entries.get(key);
  }

  ofTab(tabId: string): SessionEntry | undefined {
    return this.#tabs.get(tabId);
  }

  ofStore(storeId: string): SessionEntry[] {
    return this.all.filter(({ session }) => session.storeId === storeId);
  }

  isCurrent(entry: SessionEntry): boolean {
    return this.#entries.get(entry.key) === entry;
  }

  add(entry: SessionEntry): void {
    this.#entries.set(entry.key, entry);
  }

  bind(tabId: string, entry: SessionEntry): void {
    entry.tabs.add(tabId);
    this.#tabs.set(tabId, entry);
    this.#tellTab(tabId, copyOf(entry.session));
  }

  /** Takes a tab off its year. One that isn't edited here ends with its last tab. */
  async detach(tabId: string): Promise<void> {
    const entry = this.#tabs.get(tabId);
    if (!entry) return;
    const isLast = entry.tabs.size === 1 && !isEdited(entry);
    if (isLast) await entry.controller.closeLedger();
    entry.tabs.delete(tabId);
    if (isLast) {
      entry.retirement.abort();
      this.#remove(entry);
    }
    this.#unbind(tabId);
  }

  /** Gives an entry another session and tells its tabs. */
  change(entry: SessionEntry, session: LedgerSession): void {
    entry.session = session;
    for (const tabId of entry.tabs) this.#tellTab(tabId, copyOf(session));
  }

  /** Ends all saving in those of the years that are edited here. */
  freeze(entries: SessionEntry[]): Promise<void> {
    return settleAll(
      entries.filter(isEdited).map(entry => {
        entry.retirement.abort();
        this.change(entry, { ...entry.session, writeAllowed: false });
        return freezeEngine(entry.host);
      }),
    );
  }

  /** Stops years. One that doesn't stop stays open, with its tabs. */
  stop(entries: SessionEntry[]): Promise<void> {
    return settleAll(
      entries.map(async entry => {
        entry.retirement.abort();
        await entry.controller.closeLedger();
        this.#remove(entry);
        for (const tabId of entry.tabs) this.#unbind(tabId);
        entry.tabs.clear();
      }),
    );
  }

  #remove(entry: SessionEntry): void {
    if (this.isCurrent(entry)) this.#entries.delete(entry.key);
  }

  #unbind(tabId: string): void {
    this.#tabs.delete(tabId);
    this.#tellTab(tabId, null);
  }
}
