import { randomUUID } from 'node:crypto';
import type { LedgerDescriptor, TabState } from '@zarvo/native-contract/bridge';
import { isIdentifier } from '@zarvo/native-contract/identifier';
import { isRecord } from '@zarvo/values/record';
import { tabPath } from './tab-address';

/** A tab with the financial year that it had open. */
export interface Tab extends TabState {
  ledger?: LedgerDescriptor;
}

/** A tab as it is kept between two starts: why its page failed is forgotten. */
export type SavedTab = Omit<Tab, 'error'>;

const MAX_LABEL = 200;
// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what no label may hold
const CONTROL_CHARACTERS = /[\u0000-\u001f]/g;

export function newTab(address: unknown, source?: Tab): Tab {
  return {
    ...readTab({ ...source, id: randomUUID(), url: address ?? '/' }),
    loading: true,
  };
}

export function readTab(saved: unknown): SavedTab {
  const { id, title, company, year, url, ledger } = fieldsOf(saved);
  if (!isIdentifier(id)) throw new Error('Invalid tab identifier');
  return {
    id,
    title: readLabel(title, 'New tab'),
    company: readLabel(company, ''),
    year: readLabel(year, ''),
    url: tabPath(url),
    // What was typed there went with its page.
    dirty: false,
    loading: false,
    ...(ledger !== undefined && { ledger: readLedger(ledger) }),
  };
}

export function readLabel(value: unknown, otherwise: string): string {
  return typeof value === 'string' ? value.replace(CONTROL_CHARACTERS, '').slice(0, MAX_LABEL) : otherwise;
}

export function readLedger(value: unknown): LedgerDescriptor {
  const { storeId, ledgerId, mode } = fieldsOf(value);
  const isKnownMode = mode === 'local' || mode === 'connected';
  if (!isIdentifier(storeId) || !isIdentifier(ledgerId) || !isKnownMode) {
    throw new Error('Invalid accounting session');
  }
  return { storeId, ledgerId, mode };
}

/** The fields of whatever came from a page or a file; none when it isn't an object. */
export function fieldsOf(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : {};
}

export function sameLedger(one: LedgerDescriptor | undefined, other: LedgerDescriptor): boolean {
  return one?.storeId === other.storeId && one.ledgerId === other.ledgerId && one.mode === other.mode;
}
