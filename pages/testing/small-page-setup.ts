import type { LedgerSession } from '@zarvo/native-contract/ledger-session';

/** What the desktop and the user would bring to the small page; its test gives it. */
export interface SmallPageSetup {
  controlOrigin: string;
  email: string;
  password: string;
  session: LedgerSession;
  pin: string;
}
