import type { LedgerSession } from '@zarvo/native-contract/ledger-session';

/** What the desktop would bring to the entry page, and the books that its journals are written in. */
export interface EntryPageSetup {
  session: LedgerSession;
  voucherBook: string;
  series: string;
  debit: string;
  credit: string;
}
