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

/** Such a name often ends with the town: where this stands beside it, it needn't be said twice. */
export function nameWithoutPlace(name: string, place: string): string {
  const ending = `, ${place.toUpperCase()}`;
  return place && name.toUpperCase().endsWith(ending) ? name.slice(0, -ending.length).trim() : name;
}

/** Places and areas are kept and compared in capitals, single-spaced. */
export function normalizePlace(text: string): string {
  return singleSpaced(text).toUpperCase();
}
