import type { DesktopTabContext } from '@zarvo/native-contract/bridge';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';

/** Handed out when a year starts to open. The ticket is stale once the tab has moved on. */
export interface ContextTicket {
  readonly sequence: number;
  readonly tabId: string | null;
  readonly accountId: string;
}

/**
 * Keeps a slow opening from overwriting what the desktop pushed since: only the latest opening counts, and
 * only for the tab and account that it started from.
 */
export class DesktopContextSequencer {
  #sequence = 0;
  #revision = 0;
  #context: DesktopTabContext | null = null;

  observe(context: DesktopTabContext): void {
    if (!this.#context || !sameTabAndAccount(context, this.#context)) this.#sequence += 1;
    this.#context = context;
    this.#revision += 1;
  }

  begin(): ContextTicket {
    this.#sequence += 1;
    return {
      sequence: this.#sequence,
      tabId: this.#context?.tabId ?? null,
      accountId: this.#context?.account?.userId ?? '',
    };
  }

  isCurrent({ sequence, tabId, accountId }: ContextTicket): boolean {
    if (!tabId || !accountId || sequence !== this.#sequence) return false;
    return this.#context?.tabId === tabId && this.#context.account?.userId === accountId;
  }

  /** The context to apply after an opening gave `session`; null when something newer holds. */
  async resolve(
    ticket: ContextTicket,
    session: LedgerSession,
    fetchContext: () => Promise<DesktopTabContext>,
  ): Promise<DesktopTabContext | null> {
    if (!this.isCurrent(ticket)) return null;
    const revision = this.#revision;
    const fetched = await fetchContext();
    if (!this.isCurrent(ticket)) return null;
    if (fetched.tabId !== ticket.tabId || fetched.account?.userId !== ticket.accountId) return null;
    if (!sameSession(fetched.session, session)) return null;
    if (this.#revision === revision) return fetched;
    return sameSession(this.#context?.session, fetched.session) ? this.#context : null;
  }
}

function sameTabAndAccount(a: DesktopTabContext, b: DesktopTabContext): boolean {
  return a.tabId === b.tabId && a.account?.userId === b.account?.userId;
}

function sameSession(a?: LedgerSession, b?: LedgerSession): boolean {
  if (!a || !b) return false;
  return sessionText(a) === sessionText(b);
}

function sessionText({ apiBaseUrl, storeId, ledgerId, mode, headers }: LedgerSession): string {
  return JSON.stringify([apiBaseUrl, storeId, ledgerId, mode, Object.entries(headers).sort()]);
}
