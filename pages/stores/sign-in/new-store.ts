import type { NewAccount } from '@zarvo/native-contract/control/accounts';
import { financialYearOf } from '@zarvo/values/months';
import { todayIst } from '../years';

/** What the user has typed to create a company. */
export interface NewStoreEntry {
  /** An id of the creation, so that one whose answer was lost can be sent again. */
  key: string;
  email: string;
  password: string;
  name: string;
  tradeName: string;
  /** The legal name; null until it is typed into, since most shops trade under theirs. */
  legalName: string | null;
  gstin: string;
  place: string;
  fyStart: string;
  fyEnd: string;
}

export function blankStoreEntry(email = '', today = todayIst()): NewStoreEntry {
  const { start, end } = financialYearOf(today);
  return {
    key: newCreationKey(),
    email,
    password: '',
    name: '',
    tradeName: '',
    legalName: null,
    gstin: '',
    place: '',
    fyStart: start,
    fyEnd: end,
  };
}

export function newStoreRequest(entry: NewStoreEntry): NewAccount {
  const { email, password, name, tradeName, legalName, gstin, place, fyStart, fyEnd } = entry;
  return {
    email: email.trim(),
    password,
    name: name.trim(),
    store: {
      gstin: gstin.trim().toUpperCase(),
      trade_name: tradeName.trim(),
      legal_name: (legalName ?? tradeName).trim(),
      place: place.trim(),
    },
    financial_year: { start: fyStart, end: fyEnd },
  };
}

export function newCreationKey(): string {
  // A page that isn't served safely has no `randomUUID`.
  return crypto.randomUUID?.() ?? `${Date.now()}-${Math.random()}`;
}
