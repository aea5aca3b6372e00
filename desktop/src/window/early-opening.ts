import type { LedgerDescriptor } from '@zarvo/native-contract/bridge';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { sameLedger } from './saved-tab';

interface Opening {
  tabId: string;
  ledger: LedgerDescriptor;
  session: Promise<LedgerSession>;
}

/**
 * Opens the shown tab's books while its page still loads. The page asks for them a moment later and takes this opening,
 * once: also one that failed, so that it learns why.
 */
export class EarlyOpening {
  readonly #opened: (tabId: string, ledger: LedgerDescriptor) => void;
  #opening: Opening | null = null;

  constructor(opened: (tabId: string, ledger: LedgerDescriptor) => void) {
    this.#opened = opened;
  }

  begin(tabId: string, ledger: LedgerDescriptor, session: Promise<LedgerSession>): void {
    const opening = { tabId, ledger: { ...ledger }, session };
    this.#opening = opening;
    session.then(
      () => {
        if (this.#opening === opening) this.#opening = null;
        this.#opened(tabId, opening.ledger);
      },
      () => undefined,
    );
  }

  take(tabId: string, ledger: LedgerDescriptor): Promise<LedgerSession> | null {
    const opening = this.#opening;
    if (opening?.tabId !== tabId || !sameLedger(opening.ledger, ledger)) return null;
    this.#opening = null;
    return opening.session;
  }

  /** Forgets the opening of a tab, or any where none is named. */
  forget(tabId?: string): void {
    if (tabId === undefined || this.#opening?.tabId === tabId) this.#opening = null;
  }
}
