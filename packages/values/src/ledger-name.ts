import { singleSpaced } from './format';

interface NamedAccount {
  salutation: string;
  legal_name: string;
  trade_name: string;
  city: string;
}

/** The name that an account has in every list until the user types another: Sri Rama Rao, Guntur. */
export function builtLedgerName(account: NamedAccount): string {
  const name = singleSpaced(account.trade_name) || singleSpaced(account.legal_name);
  const titled = singleSpaced(`${account.salutation} ${name}`);
  const city = singleSpaced(account.city);
  return titled && city ? `${titled}, ${city}` : titled;
}

/** Places and areas are kept and compared in capitals, single-spaced. */
export function normalizePlace(text: string): string {
  return singleSpaced(text).toUpperCase();
}
