/*
 * Reads the request log of a period from the books and turns its rows into the words shown for
 * them. Reading goes page by page from the newest request backwards, up to a fixed number of
 * pages, and reports the full total beside what was read. The text functions are pure and take a
 * row; the search matcher and the columns use the same ones, so what a user sees can also be
 * found. The last function picks the one record that a row leads to.
 */
import {
  listRequests,
  type RequestChange,
  type RequestLogRow,
  type RequestOutcome,
} from '@zarvo/native-contract/books/request-log/request-log';
import { addDays } from '@zarvo/values/calendar-date';
import { capitalised } from '@zarvo/values/format';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { callBooks } from '~/runtime/books/call-books';
import { formatIstSeconds } from '../years';
import { routeLabel, tablePlace, tableWord } from './request-words';

const PAGE_ROWS = 500;
/**
 * With 500 rows a page, at most 20,000 requests are read.
 */
const MOST_PAGES = 40;

export interface RequestLog {
  items: RequestLogRow[];
  /** How many requests the period has, also where only the newest were read. */
  total: number;
}

/** Reads the log from the first day's start to the last one's end, as this computer's clock has them. */
export async function readRequestLog(start: string, end: string): Promise<RequestLog> {
  // A time without a zone is read as local, so 1 May to 1 May runs from local midnight to the next
  // one. Both days must be valid, as toISOString throws on an invalid date.
  const [from, to] = [start, addDays(end, 1)].map(day => new Date(`${day}T00:00`).toISOString());
  const log: RequestLog = { items: [], total: 0 };
  if (!from || !to) return log;
  for (let page = 0; page < MOST_PAGES; page += 1) {
    // The last id read so far is the cursor for the next page, so pages must be read one after
    // another. On the first page it is undefined and is left out of the query.
    const before = log.items.at(-1)?.id;
    const query = { from, to, per_page: PAGE_ROWS, ...(before && { before }) };
    const { items, total } = (await callBooks(listRequests, { query })).data;
    log.items.push(...items);
    log.total = total;
    // With 501 requests the first page is full and short of the total, so a second is read; its
    // single row ends the loop.
    if (items.length < PAGE_ROWS || log.items.length >= total) break;
  }
  return log;
}

const OUTCOMES: Readonly<Record<RequestOutcome, string>> = {
  done: 'Done',
  refused: 'Refused',
  failed: 'Failed',
  repeat: 'Repeat',
  started: 'Working',
  stopped: 'Stopped',
};

export function receivedText({ received }: RequestLogRow): string {
  // An unreadable time formats to an empty text, and then the raw text is shown.
  return formatIstSeconds(received.replace(' ', 'T')) || received;
}

/**
 * A known route has its own label. Otherwise mergeItemBatches becomes "Merge item batches", and an
 * empty action leaves the route itself.
 */
export function actionText({ route, action }: RequestLogRow): string {
  const words = action
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .trim();
  return routeLabel(route) ?? (words ? capitalised(words) : route);
}

export function outcomeText({ outcome }: RequestLogRow): string {
  return OUTCOMES[outcome] ?? outcome;
}

export function whoText({ user_name, user_email }: RequestLogRow): string {
  return user_name.trim() || user_email.trim();
}

export function deviceText({ device_label, via }: RequestLogRow): string {
  return device_label.trim() || (via === 'local' ? 'Main device' : '');
}

export function addressText({ ip }: RequestLogRow): string {
  return ip.startsWith('127.') || ip === '::1' ? '' : ip;
}

/** What a request has changed, such as "created 1 bill, 3 bill lines · changed 2 batches". */
export function changesText({ changes }: RequestLogRow): string {
  return (['created', 'changed', 'deleted'] as const)
    .flatMap(op => {
      // The filter makes a new array, so the sort doesn't reorder the changes of the row.
      const made = changes
        .filter(change => change.op === op)
        .sort((a, b) => tablePlace(a.table) - tablePlace(b.table))
        .map(({ table, count }) => `${count} ${tableWord(table, count)}`);
      return made.length ? [`${op} ${made.join(', ')}`] : [];
    })
    .join(' · ');
}

export const requestMatcher = rowMatcher((row: RequestLogRow) => [
  actionText(row),
  outcomeText(row),
  row.user_name,
  row.user_email,
  deviceText(row),
  row.ip,
  changesText(row),
  row.request_id,
  row.id,
  row.path,
]);

const SCREENS: Readonly<Record<string, string>> = {
  invoice_master: '/transactions/invoices/',
  journal_master: '/transactions/accounting/vouchers/',
  accounts_master: '/accounts/',
};

/** The address of the document or account that a request made or changed; null when none is left to be opened. */
export function changedRecord(changes: readonly RequestChange[]): { id: string; to: string } | null {
  for (const { op, table, ids } of changes) {
    // A change without ids gets "#", which the test below rejects in the same way as an id that
    // begins with it.
    const [id = '#'] = ids;
    const screen = SCREENS[table];
    if (screen && op !== 'deleted' && !id.startsWith('#')) return { id, to: screen + id };
  }
  return null;
}
